/** The stage in which a search fails that finds no other moments: only a failure hands the tokens back. */
export const NOTHING_LEFT = 'nothing-left';
