/**
 * Whether a framing belongs in the project. Undo can bring back framing that was placed by hand without marking it
 * as changed: going by `dirty` alone would lose it.
 */
export const isWorthSaving = ({ dirty, handEdited }: { dirty: boolean; handEdited: boolean }): boolean =>
  dirty || handEdited;
