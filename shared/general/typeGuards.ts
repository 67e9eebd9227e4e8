/** Tests of values that came from a file, another process or the network. */

export const isRec = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const isNum = (value: unknown): value is number => Number.isFinite(value);

export const isStr = (value: unknown): value is string => typeof value === 'string';

export const isStrArr = (value: unknown): value is string[] => Array.isArray(value) && value.every(isStr);

export const isRecOf = <T>(
  value: unknown,
  test: (entry: unknown) => entry is T,
): value is Record<string, T> => isRec(value) && Object.values(value).every(test);

export const isBool = (value: unknown): value is boolean => typeof value === 'boolean';

export const absentOr = (value: unknown, test: (value: unknown) => boolean): boolean =>
  value === undefined || test(value);

/** A text that isn't empty. */
export const isText = (value: unknown): value is string => isStr(value) && value !== '';

export const isAboveZero = (value: unknown): value is number => isNum(value) && value > 0;

export const isListOf = <T>(value: unknown, test: (entry: unknown) => entry is T): value is T[] =>
  Array.isArray(value) && value.every(test);

/** The fields of a record; anything else has none. */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRec(value) ? value : {});

/** The entries of a list; anything else has none. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
