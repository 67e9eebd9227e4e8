/** The player's own time is the finer one, but only once it has followed the store to the same place. */
export const previewTimeFor = (
  playerSec: number,
  storeSec: number,
  ready: boolean,
  tolerance = 0.5,
): number => (ready && Math.abs(playerSec - storeSec) < tolerance ? playerSec : storeSec);
