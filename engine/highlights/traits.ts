/**
 * What speaks for and against a sentence. The weights are those that best told, in 126 podcast episodes, the moments
 * that editors had cut into teasers from the rest; voice and niche come on top.
 */
export const WEIGHTS = {
  longTurn: 1.15,
  mainSpeaker: 0.7,
  question: 0.3,
  takenUp: 0.55,
  subject: 0.5,
  superlative: 0.5,
  future: 0.5,
  time: 0.5,
  niche: 0.5,
  contrast: 0.45,
  general: 0.4,
  not: 0.35,
  rare: 0.35,
  you: 0.3,
  voice: 0.25,
  present: 0.15,
  late: -1.1,
  housekeeping: -1,
  example: -0.9,
  hedges: -0.55,
  past: -0.4,
  self: -0.2,
} as const;

export type Trait = keyof typeof WEIGHTS;

/** How much of each trait a sentence has, about 0 to 1. */
export type Traits = Partial<Record<Trait, number>>;

export const worthOf = (traits: Traits): number =>
  Object.entries(traits).reduce((sum, [trait, strength]) => sum + WEIGHTS[trait as Trait] * strength, 0);
