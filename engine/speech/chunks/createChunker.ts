import { bestCut, type Chunk, type SoundWindow, SPEECH, sliceChunk, toWindows } from './chunk.ts';

/** A shorter sound is a click or a cough. */
const LEAST_SPEECH = toWindows(0.1);
/** After a longer pause a new chunk begins. */
const LONGEST_PAUSE = toWindows(1.5);
/** The detector notices a word late, and its soft end not at all. */
const PAD = toWindows(0.3);
/** The recogniser makes more mistakes in shorter chunks, and drops words from longer ones. */
const SHORTEST_CUT = toWindows(12);
const LONGEST = toWindows(24);

interface Chunker {
  /** The chunks that these windows complete. */
  take(windows: readonly SoundWindow[]): Chunk[];
  /** The last chunk, when the sound ends in speech. */
  end(): Chunk[];
}

/** Gathers speech into chunks that begin and end in pauses. What lies between them is dropped at once. */
export function createChunker(startSec: number): Chunker {
  let waiting = { startSec, windows: [] as SoundWindow[] };
  /** How many of the waiting windows reach to the end of the last speech; 0 when there is none. */
  let spoken = 0;
  let run = 0;

  const cut = (at: number): Chunk => {
    const [chunk, rest] = [sliceChunk(waiting, 0, at), sliceChunk(waiting, at)];
    waiting = { ...rest, windows: [...rest.windows] };
    spoken = Math.max(0, spoken - at);
    return chunk;
  };

  const add = (window: SoundWindow): Chunk[] => {
    const length = waiting.windows.push(window);
    run = window.speech >= SPEECH ? run + 1 : 0;
    if (run >= LEAST_SPEECH) spoken = length;
    if (spoken === 0) {
      if (length > PAD + run) cut(length - PAD - run);
      return [];
    }
    if (length - spoken >= LONGEST_PAUSE) return [cut(spoken + PAD)];
    return length >= LONGEST ? [cut(bestCut(waiting.windows, SHORTEST_CUT, length - PAD))] : [];
  };

  return {
    take: (windows) => windows.flatMap(add),
    end: () => (spoken > 0 ? [cut(spoken + PAD)] : []),
  };
}
