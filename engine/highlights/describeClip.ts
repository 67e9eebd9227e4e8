import { capital } from '../../shared/general/capital.ts';
import type { SaidSentence } from './saidSentences.ts';
import { type Trait, WEIGHTS } from './traits.ts';

const REASONS: readonly [Trait, string][] = [
  ['superlative', 'names what matters most'],
  ['general', 'says something about all of us'],
  ['subject', 'goes to the heart of the subject'],
  ['you', 'speaks straight to the viewer'],
  ['contrast', 'speaks against what many believe'],
  ['takenUp', 'is taken up by whoever speaks next'],
  ['niche', 'speaks to its audience'],
  ['voice', 'is said with emphasis'],
];

/** Some sentence must show a trait so clearly for it to be named. */
const CLEAR = 0.7;

/** Why these sentences were chosen, in one sentence. */
export function describeClip(sentences: readonly SaidSentence[], niche?: string): string {
  const lead = [
    ...(sentences[0]?.question && sentences.length > 1 ? ['opens with a question and answers it'] : []),
    ...(sentences.some(({ isQuoted }) => isQuoted) ? ["is quoted in the recording's own opening"] : []),
  ];
  const strengths = (trait: Trait): number[] => sentences.map(({ traits }) => traits[trait] ?? 0);
  // Nearly every sentence is somewhat near the subject: only the clear ones count.
  const worth = (trait: Trait): number =>
    strengths(trait).filter((one) => one >= CLEAR).length * WEIGHTS[trait];
  const strongest = REASONS.filter(([trait]) => worth(trait) > 0)
    .sort(([a], [b]) => worth(b) - worth(a))
    .slice(0, 3 - lead.length)
    .map(([trait, reason]) => (trait === 'niche' && niche ? `speaks about ${niche}` : reason));
  const parts = [...lead, ...strongest];
  if (parts.length === 0) return 'A thought that stands on its own.';
  const last = parts.pop();
  return capital(parts.length > 0 ? `${parts.join(', ')} and ${last}.` : `${last}.`);
}
