/** An element rounds its time down, also where it stands at its file's end. */
const ROUNDING_SEC = 0.001;

type PlayedFile = Pick<HTMLMediaElement, 'currentTime' | 'duration'>;

/** Not by `ended`, which is false until the seek is over. */
export const isAtFileEnd = ({ currentTime, duration }: PlayedFile): boolean =>
  currentTime >= duration - ROUNDING_SEC;

/**
 * Whether a player stands at the end of a preview copy that is still being made; `preparing` is null unless one is. The
 * clip isn't over: a longer copy will follow. Started here, the element would begin again at its file's first second.
 */
export const hasRunOut = (element: PlayedFile, preparing: number | null): boolean =>
  preparing !== null && isAtFileEnd(element);
