import type { SaidSentence } from './saidSentences.ts';
import { SIGNAL_WORTH, type Signal } from './signals.ts';

const REASONS: Record<Signal, string> = {
  question: 'asks a question worth an answer',
  figure: 'names figures',
  claim: 'makes a strong claim',
  feeling: 'shows feeling',
  story: 'tells what really happened',
  advice: 'gives advice to take away',
  niche: 'speaks to its audience',
  voice: 'the voice rises',
};

const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** Why these sentences were chosen, in one sentence. */
export function describeClip(sentences: readonly SaidSentence[], niche?: string): string {
  const first = sentences[0];
  const opensWithQuestion = first?.question && sentences.length > 1;
  const strength = (signal: Signal): number =>
    sentences.filter(({ signals }) => signals.includes(signal)).length * SIGNAL_WORTH[signal];
  const strongest = (Object.keys(REASONS) as Signal[])
    .filter((signal) => strength(signal) > 0 && !(signal === 'question' && opensWithQuestion))
    .sort((a, b) => strength(b) - strength(a))
    .slice(0, opensWithQuestion ? 2 : 3)
    .map((signal) => (signal === 'niche' && niche ? `speaks about ${niche}` : REASONS[signal]));
  const parts = [...(opensWithQuestion ? ['opens with a question and answers it'] : []), ...strongest];
  if (parts.length === 0) return 'A thought that stands on its own.';
  const last = parts.pop();
  return capital(parts.length > 0 ? `${parts.join(', ')} and ${last}.` : `${last}.`);
}
