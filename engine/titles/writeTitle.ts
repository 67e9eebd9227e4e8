import type { TitleIntensity } from '../../shared/records/looks.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { saidSentences } from '../highlights/saidSentences.ts';
import { strongestLine, titleFor } from './titleFor.ts';

/** A longer title leaves no room for a hook in front of it. */
const SHORT_LINE = 40;

/** Writes a title from the transcript at the given intensity; empty when nothing is said. */
export function writeTitle(words: readonly TranscriptWord[], intensity: TitleIntensity): string {
  const all = saidSentences(words, new Set(), null);
  const subject = all.filter(({ traits }) => !traits.housekeeping);
  const sentences = subject.length > 0 ? subject : all;
  if (intensity === 'accurate') return titleFor(sentences);
  const line = strongestLine(sentences);
  if (!line || line.endsWith('?')) return line;
  return intensity === 'super' && line.length <= SHORT_LINE ? `You won't believe this: ${line}!` : `${line}!`;
}
