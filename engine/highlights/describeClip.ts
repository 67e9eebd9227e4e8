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

const LONGEST_TITLE = 64;
const TITLE_WORDS = { least: 3, most: 11 };

/** A title as one writes it: no "so" or "and" in front, no full stop behind. */
const asTitle = (text: string): string =>
  capital(
    text
      .replace(/^(?:(?:and|so|but|well|now|then|because|okay|ok|yes|yeah|no|oh)[, ]+)+/i, '')
      .replace(/[.,;:…]+$/, ''),
  );

const shorten = (title: string): string => {
  if (title.length <= LONGEST_TITLE) return title;
  const cut = title.slice(0, LONGEST_TITLE);
  return `${cut.slice(0, cut.lastIndexOf(' '))}…`;
};

/** The sentence that makes one curious: the question it opens with, else the strongest one of a title's length. */
export function titleFor(sentences: readonly SaidSentence[]): string {
  const fits = ({ text }: SaidSentence): boolean => {
    const count = asTitle(text).split(/\s+/).length;
    return count >= TITLE_WORDS.least && count <= TITLE_WORDS.most;
  };
  const first = sentences[0];
  if (first?.question && fits(first)) return shorten(asTitle(first.text));
  const choice = sentences.filter(fits);
  const strongest = (choice.length > 0 ? choice : sentences).reduce<SaidSentence | undefined>(
    (best, sentence) => (!best || sentence.worth > best.worth ? sentence : best),
    undefined,
  );
  return shorten(asTitle(strongest?.text ?? ''));
}
