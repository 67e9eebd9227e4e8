const MAX_PEOPLE = 4;

/** How many people a framing run may be told to follow. */
export const isPeopleCap = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= MAX_PEOPLE;
