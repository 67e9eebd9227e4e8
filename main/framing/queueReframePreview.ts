import { createSlots, isSlotDropped, type Slots } from '../lanes/slots.ts';
import { type ReframeRequest, selectionPreviewKey } from './reframeRequest.ts';

const SHARE_SETTLED_GUESS_MS = 2000;

interface ReframeLane<T> {
  slots: Slots;
  /** The answers of guesses that run or have just ended, by selection key. */
  startedGuesses: Map<string, Promise<T | null>>;
}

export const createReframeLane = <T>(): ReframeLane<T> => ({
  slots: createSlots(2),
  startedGuesses: new Map(),
});

const guessTag = (key: string): string => `guess:${key}`;

/** The pass, made to offer its answer to other requests for the selection from the moment it starts. */
const recordStart =
  <T>({ startedGuesses }: ReframeLane<T>, key: string, pass: () => Promise<T | null>) =>
  (): Promise<T | null> => {
    const answer = pass();
    startedGuesses.set(key, answer);
    const forget = (): void => {
      if (startedGuesses.get(key) === answer) startedGuesses.delete(key);
    };
    answer.then(
      (result) => (result === null ? forget() : void setTimeout(forget, SHARE_SETTLED_GUESS_MS).unref()),
      forget,
    );
    return answer;
  };

/** Runs a preview's pass in its turn. Somebody who clicks through clips leaves no backlog, and no guess is made twice. */
export async function queueReframePreview<T>(
  lane: ReframeLane<T>,
  request: ReframeRequest,
  pass: () => Promise<T | null>,
  onDropped: (count: number) => void,
): Promise<T | null | { dropped: true }> {
  const { background } = request;
  const key = selectionPreviewKey(request);
  if (key !== undefined && !background) {
    const dropped = lane.slots.dropWaiting((tag) => tag !== undefined && tag !== key);
    if (dropped > 0) onDropped(dropped);
  }
  const shared = key === undefined ? undefined : lane.startedGuesses.get(key);
  if (shared) return shared;
  try {
    return await (key !== undefined && background
      ? lane.slots.run(recordStart(lane, key, pass), guessTag(key), { background })
      : lane.slots.run(pass, key, { background }));
  } catch (error) {
    if (isSlotDropped(error)) return { dropped: true };
    throw error;
  }
}
