/** What decides the consequence line of a question about a change of the rig. */
export interface EditCost {
  /** A complete analysis is on screen. */
  freeNow: boolean;
  /** The changed rig has a saved transcript too; null when that couldn't be learned in time. */
  freeAfter: boolean | null;
  /** Switches or a trim will go. */
  hasMix: boolean;
  /** Changes to the transcript will go. */
  hasWords: boolean;
}

const noteOf =
  (charged: string) =>
  ({ freeNow, freeAfter, hasMix, hasWords }: EditCost): string | undefined =>
    [
      freeNow && freeAfter === false && charged,
      hasMix && 'Switches you made by hand are cleared.',
      hasWords && 'Your changes to the transcript are cleared.',
    ]
      .filter(Boolean)
      .join(' ') || undefined;

export const removeNote = noteOf('The cameras left have to be analysed again, and that is charged.');
export const fileEditNote = noteOf('The cameras have to be analysed again, and that is charged.');
