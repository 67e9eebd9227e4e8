import { cutOut, inFrame } from '../faces/cutOut.ts';
import type { Frame, Square } from '../faces/frame.ts';

/** Decides when the whole frame is searched for new faces, which costs as much as following one for two seconds. */
interface SearchWatch {
  /** Ask once for each sample, and search when it says so. */
  isSearchDue(frame: Frame, followed: readonly Square[]): boolean;
  /** The next sample has nothing to do with the last. */
  forget(): void;
}

/** In samples, of which a second has about eight: while the picture keeps changing, with and without faces, and else. */
const SEARCH_EVERY = { withFaces: 10, withoutFaces: 5, still: 40 };
/** So many searches can be saved up in a calm picture, and be made at once when something happens. */
const MOST_SAVED = 3;
/** A change after this many calm samples is always searched: a tile of a call or a new slide appears without a cut. */
const CALM_SAMPLES = 3;
const GLIMPSE_SIDE = 48;
/** A small face changes this many pixels of a glimpse, each by this much of the way from black to white. */
const CHANGE = { pixels: 3, by: 0.12 };
/** In face sizes from its centre: what moves there is the person's own head, shoulders and hands. */
const BODY = { beside: 1.3, above: 1 };

export function createSearchWatch(): SearchWatch {
  let searched: Float32Array | null = null;
  let previous: Float32Array | null = null;
  let [sinceSearch, calmFor, saved] = [0, 0, 0];

  return {
    isSearchDue(frame, followed) {
      const step = Math.max(frame.width, frame.height) / GLIMPSE_SIDE;
      const [width, height] = [Math.ceil(frame.width / step), Math.ceil(frame.height / step)];
      const view = { x: frame.width / 2, y: frame.height / 2, angle: 0, step, width, height };
      const glimpse = cutOut(frame, view, 0, 1).slice();
      const hasChanged = (before: Float32Array): boolean => {
        const area = width * height;
        let changed = 0;
        for (let at = 0; at < area; at++) {
          const change = (plane: number): number =>
            Math.abs(glimpse[at + plane * area]! - before[at + plane * area]!);
          if (Math.max(change(0), change(1), change(2)) < CHANGE.by) continue;
          const { x, y } = inFrame(view, (at % width) + 0.5, Math.floor(at / width) + 0.5);
          const isOnBody = (face: Square): boolean =>
            Math.abs(x - face.x) < face.size * BODY.beside && y > face.y - face.size * BODY.above;
          if (!followed.some(isOnBody) && ++changed >= CHANGE.pixels) return true;
        }
        return false;
      };

      const hasMoved = previous !== null && hasChanged(previous);
      const isSudden = hasMoved && calmFor >= CALM_SAMPLES;
      [previous, calmFor] = [glimpse, hasMoved ? 0 : calmFor + 1];
      sinceSearch += 1;
      saved = Math.min(
        MOST_SAVED,
        saved + 1 / SEARCH_EVERY[followed.length > 0 ? 'withFaces' : 'withoutFaces'],
      );
      if (!searched) saved = MOST_SAVED / 2;
      else if (saved >= 1 && sinceSearch > 1 && hasChanged(searched)) saved -= 1;
      else if (!isSudden && sinceSearch < SEARCH_EVERY.still) return false;
      [searched, sinceSearch] = [glimpse, 0];
      return true;
    },
    forget() {
      searched = null;
    },
  };
}
