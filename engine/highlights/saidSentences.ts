import type { Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { findSentences, plainWord } from '../speech/sentences.ts';
import { type Loudness, SILENT } from './loudness.ts';
import { isHousekeeping, SIGNAL_WORTH, type Signal, wordSignals } from './signals.ts';

export interface SaidSentence extends Span {
  /** As it stands in the transcript. */
  text: string;
  question: boolean;
  signals: Signal[];
  /** How much it makes one want to go on listening; about 0 to 3. */
  worth: number;
  /** Greetings, thanks and other business of the show. */
  housekeeping: boolean;
}

/** A voice this far above its own usual level, in standard deviations, is raised. */
const RAISED = 1;
const HOUSEKEEPING_COST = 1.5;
/** Of signals that come together, each further one adds less. */
const FURTHER = 0.6;

const worthOf = (signals: readonly Signal[]): number =>
  signals
    .map((signal) => SIGNAL_WORTH[signal])
    .sort((a, b) => b - a)
    .reduce((sum, worth, index) => sum + worth * FURTHER ** index, 0);

/** The transcript's sentences with what speaks for each of them. */
export function saidSentences(
  words: readonly TranscriptWord[],
  niche: ReadonlySet<string>,
  loudness: Loudness | null,
): SaidSentence[] {
  const sentences = findSentences(words).map(({ from, to, question }) => {
    const said = words.slice(from, to);
    const span = { start: said[0]?.start ?? 0, end: said.at(-1)?.end ?? 0 };
    return { ...span, said, question, level: loudness?.over(span) ?? SILENT };
  });
  const levels = sentences.map(({ level }) => level).filter((level) => level > SILENT);
  const mean = levels.reduce((sum, level) => sum + level, 0) / (levels.length || 1);
  const spread = Math.sqrt(
    levels.reduce((sum, level) => sum + (level - mean) ** 2, 0) / (levels.length || 1),
  );
  return sentences.map(({ start, end, said, question, level }) => {
    const plain = said.map((word) => plainWord(word.text)).join(' ');
    const signals = wordSignals(plain, question, niche);
    // Half a decibel is no raised voice, however even the rest is.
    if (level > mean + Math.max(1.5, RAISED * spread)) signals.push('voice');
    const housekeeping = isHousekeeping(plain);
    return {
      start,
      end,
      text: said.map((word) => word.text).join(' '),
      question,
      signals,
      worth: worthOf(signals) - (housekeeping ? HOUSEKEEPING_COST : 0),
      housekeeping,
    };
  });
}
