/** Finds a video's own cuts in a stream of tiny grey pictures, one for each frame. */
interface CutFinder {
  add(thumbnail: Uint8Array): void;
  /** No more frames come: the last ones are judged without looking ahead. */
  end(): void;
  /** How many frames have been judged; it lags behind those that were added. */
  readonly judged: number;
  /** The numbers of the frames that begin a new shot. */
  readonly cuts: readonly number[];
}

/** Mean change of brightness, of 255. Less is a new key frame or noise, even in a picture that stands still. */
const LEAST_CHANGE = 3;
/** Movement changes many frames in a row; a cut changes one by so many times more than those around it. */
const STANDS_OUT = 2.5;
const AROUND_SEC = 0.25;
/** Where frames are repeated, as in a time-lapse or a bad call, the last real changes lie further back. */
const AROUND_REPEATS_SEC = 1.2;
const DRASTIC_CHANGE = 20;
const REPEATED = 0.05;

function meanDifference(a: Uint8Array, b: Uint8Array): number {
  let sum = 0;
  for (let i = 0; i < a.length; i++) sum += Math.abs(a[i]! - b[i]!);
  return sum / a.length;
}

export function createCutFinder(fps: number): CutFinder {
  const around = Math.max(3, Math.round(fps * AROUND_SEC));
  const memory = Math.max(around, Math.round(fps * AROUND_REPEATS_SEC));
  /** The latest frames, each with its change against the one before. */
  const recent = new Map<number, { thumbnail: Uint8Array; change: number }>();
  const cuts: number[] = [];
  let added = 0;
  let judged = 0;

  const isCut = (frame: number): boolean => {
    const { change, thumbnail } = recent.get(frame)!;
    if (change < LEAST_CHANGE) return false;
    const others = [...recent].filter(([other]) => other !== frame && Math.abs(other - frame) <= around);
    const repeats = others.filter(([, other]) => other.change < REPEATED).length > others.length * 0.7;
    // In a quick series of still photos the only other changes are cuts too.
    const isDrastic = change >= DRASTIC_CHANGE;
    const compared = repeats
      ? [...recent].filter(([other]) => other !== frame && !(isDrastic && cuts.includes(other)))
      : others;
    // The second largest: the largest may be the cut at the other end of a very short shot.
    const usual = compared.map(([, other]) => other.change).sort((a, b) => b - a)[1] ?? 0;
    if (change < usual * STANDS_OUT) return false;
    // A flash or a damaged frame is no cut: the picture from before it comes back.
    const before = recent.get(frame - 1)!.thumbnail;
    return others.every(
      ([other, near]) => meanDifference(near.thumbnail, other > frame ? before : thumbnail) > change / 2,
    );
  };
  const judgeUpTo = (last: number): void => {
    for (; judged <= last; judged++) {
      if (isCut(judged)) cuts.push(judged);
      recent.delete(judged - memory);
    }
  };

  return {
    add(thumbnail) {
      const before = recent.get(added - 1);
      recent.set(added++, { thumbnail, change: before ? meanDifference(before.thumbnail, thumbnail) : 0 });
      judgeUpTo(added - 1 - around);
    },
    end: () => judgeUpTo(added - 1),
    get judged() {
      return judged;
    },
    cuts,
  };
}
