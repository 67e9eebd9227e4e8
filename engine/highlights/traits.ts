/**
 * What speaks for and against a sentence. The order of the weights is that in which they told, in 252 podcast
 * episodes, the moments that editors had cut into teasers from the rest; voice and niche come on top.
 */
export const WEIGHTS = {
  mainSpeaker: 0.9,
  longTurn: 0.6,
  superlative: 0.8,
  general: 0.7,
  subject: 0.7,
  you: 0.5,
  full: 0.4,
  answer: 0.4,
  figure: 0.3,
  voice: 0.25,
  niche: 0.5,
  late: -1.4,
  example: -0.7,
  names: -0.6,
  past: -0.45,
  hedges: -0.45,
  show: -0.5,
  self: -0.25,
  housekeeping: -1.5,
} as const;

export type Trait = keyof typeof WEIGHTS;

/** How much of each trait a sentence has, about 0 to 1. */
export type Traits = Partial<Record<Trait, number>>;

export const worthOf = (traits: Traits): number =>
  Object.entries(traits).reduce((sum, [trait, strength]) => sum + WEIGHTS[trait as Trait] * strength, 0);
