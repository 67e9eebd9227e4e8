import fc from 'fast-check';

const SEARCH_RUNS = Number(process.env.TESSARY_PROPERTY_RUNS);

/**
 * Asserts a property on the same cases every time: a rare new case would fail somebody else's change. With
 * `TESSARY_PROPERTY_RUNS` set it searches that many fresh ones instead.
 */
export const always = <T>(property: fc.IProperty<T>, numRuns = 100): void =>
  fc.assert(property, SEARCH_RUNS > 0 ? { numRuns: SEARCH_RUNS } : { numRuns, seed: 1 });
