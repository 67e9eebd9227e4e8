/**
 * Whether a player stands at the end of a preview copy that is still being made; `preparing` is null unless one is. The
 * clip isn't over: a longer copy will follow. Started here, the element would begin again at its file's first second.
 */
export const hasRunOut = (
  // Not by `ended`, which is false until the seek is over.
  { currentTime, duration }: Pick<HTMLMediaElement, 'currentTime' | 'duration'>,
  preparing: number | null,
): boolean => preparing !== null && currentTime >= duration;
