/** What decides the consequence line of a question about a change of the rig. */
export interface EditCost {
  /** A complete analysis is on screen. */
  freeNow: boolean;
  /** The changed rig has a saved transcript too; null when that couldn't be learned in time. */
  freeAfter: boolean | null;
  hasMix: boolean;
}

const noteOf =
  (charged: string) =>
  ({ freeNow, freeAfter, hasMix }: EditCost): string | undefined => {
    if (freeNow && freeAfter === false) return charged;
    return hasMix ? 'Switches you made by hand are cleared.' : undefined;
  };

export const removeNote = noteOf('The cameras left have to be analysed again, and that is charged.');
export const fileEditNote = noteOf('The cameras have to be analysed again, and that is charged.');
