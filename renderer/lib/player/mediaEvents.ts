/** What wakes the frame loop of a view that follows a video element. */
const FRAME_EVENTS = [
  'play',
  'playing',
  'pause',
  'ended',
  'seeking',
  'seeked',
  'timeupdate',
  'loadedmetadata',
  'loadeddata',
  'emptied',
  'resize',
] as const;

/** What wakes the loop of a player that copies another's time. */
export const FOLLOWER_EVENTS = ['loadedmetadata', 'loadeddata'] as const;

/** On these the cut guard checks its element at once. */
export const GUARD_EVENTS = ['play', 'seeked', 'timeupdate'] as const;

type Listening = Pick<EventTarget, 'addEventListener' | 'removeEventListener'>;

/** Listens for the events on every non-null element; returns the function that removes the listeners. */
export function kickOnMediaEvents(
  elements: readonly (Listening | null | undefined)[],
  kick: () => void,
  events: readonly string[] = FRAME_EVENTS,
): () => void {
  const present = elements.filter((element) => !!element);
  for (const element of present) for (const event of events) element.addEventListener(event, kick);
  return () => {
    for (const element of present) for (const event of events) element.removeEventListener(event, kick);
  };
}

/** Whether a view must follow the element: the store may say so before the element moves. */
export const playbackLive = (
  element: { paused: boolean } | null | undefined,
  storePlaying = false,
): boolean => storePlaying || (!!element && !element.paused);
