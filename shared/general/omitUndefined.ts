/** The record without its empty fields. Each has to be named, so that the compiler finds one that is never written. */
export const omitUndefined = <T extends object>(fields: { [Key in keyof Required<T>]: T[Key] }): T =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as T;
