/** −1 for the left arrow, 1 for the right one, else null. */
export const arrowDirection = (key: string): -1 | 1 | null =>
  key === 'ArrowLeft' ? -1 : key === 'ArrowRight' ? 1 : null;
