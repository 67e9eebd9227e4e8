/** What decides the consequence line of a question about a change of the rig. */
export interface EditCost {
  /** A complete analysis is on screen. */
  freeNow: boolean;
  /** The changed rig has a saved transcript too; null when that couldn't be learned in time. */
  freeAfter: boolean | null;
  hasMix: boolean;
}

const SWITCHES_CLEARED = 'Switches you made by hand are cleared.';

const noteOf =
  (charged: string) =>
  ({ freeNow, freeAfter, hasMix }: EditCost): string | undefined => {
    if (freeNow && freeAfter === false) return charged;
    return hasMix ? SWITCHES_CLEARED : undefined;
  };

export const removeNote = noteOf('The cameras left have to be analysed again, and that is charged.');
export const fileEditNote = noteOf('The cameras have to be analysed again, and that is charged.');

/** The line of a question that also clears the switches: of the two losses, the price alone would hide the worse. */
export const withSwitches = (note: string | undefined, { hasMix }: EditCost): string | undefined =>
  note && hasMix && note !== SWITCHES_CLEARED ? `${note} ${SWITCHES_CLEARED}` : note;
