import { firstWhere } from '../../shared/cuts/firstWhere.ts';
import { median } from '../../shared/framing/median.ts';
import { roundFraction } from '../../shared/framing/rounding.ts';
import { roundMs, type Span } from '../../shared/records/time.ts';
import {
  descriptorDistance,
  joinLikeness,
  type Likeness,
  OTHER_PERSON,
  SAME_PERSON,
} from '../faces/faceDescriptor.ts';
import { distance } from '../faces/frame.ts';
import type { Tracklet } from './faceTracker.ts';
import type { Sampling } from './sampling.ts';
import type { Sighting } from './scan.ts';

/** Tracklets of one shot that continue one another. */
interface Chain extends Tracklet {
  shot: number;
}

interface Person {
  chains: Chain[];
  likeness: Likeness | null;
}

/** Somebody who is back at the same place within this time has only looked away. */
const LONGEST_GAP_SEC = 10;
/** In face sizes: how far a face may be from where it was lost, and how much further with each second, up to two. */
const REACH = { atOnce: 1, perSec: 1.5 };
/** A face that the mesh never fits, such as one seen from the side, needs this score. */
const SURE_SCORE = 0.68;
const LEAST_SAMPLES = 3;

const firstOf = ({ samples }: Tracklet) => samples[0]!;
const lastOf = ({ samples }: Tracklet) => samples.at(-1)!;
const unlike = (a: Likeness | null, b: Likeness | null): number | null =>
  a && b && descriptorDistance(a.mean, b.mean);

/** Joins tracklets that a short gap, a crossing or the end of a scanned part had separated. */
function chainsOf(tracklets: readonly Tracklet[], shots: readonly Span[], fps: number): Chain[] {
  const chains: Chain[] = [];
  let open: Chain[] = [];
  for (const tracklet of tracklets.toSorted((a, b) => firstOf(a).frame - firstOf(b).frame)) {
    const first = firstOf(tracklet);
    const shot = Math.min(
      shots.length - 1,
      firstWhere(shots, ({ end }) => end > (first.frame + 0.5) / fps),
    );
    const gapSec = (chain: Chain): number => (first.frame - lastOf(chain).frame) / fps;
    open = open.filter((chain) => chain.shot === shot && gapSec(chain) <= LONGEST_GAP_SEC);
    const cost = (chain: Chain): number => {
      const last = lastOf(chain);
      const moved =
        distance(last, first) / last.size / (REACH.atOnce + REACH.perSec * Math.min(2, gapSec(chain)));
      const looks = unlike(chain.likeness, tracklet.likeness) ?? SAME_PERSON;
      const fits = gapSec(chain) >= 0 && moved <= 1 && Math.abs(Math.log2(last.size / first.size)) < 0.7;
      // The further the face has moved, the more alike it must look.
      return fits && looks <= OTHER_PERSON - moved * 0.1 ? looks + moved * 0.1 : Number.POSITIVE_INFINITY;
    };
    const [best] = open
      .filter((chain) => cost(chain) < Number.POSITIVE_INFINITY)
      .sort((a, b) => cost(a) - cost(b));
    if (!best) {
      chains.push({ ...tracklet, samples: [...tracklet.samples], shot });
      open.push(chains.at(-1)!);
      continue;
    }
    if (gapSec(best) === 0) best.samples.pop();
    const share = tracklet.samples.length / (best.samples.length + tracklet.samples.length);
    best.score += (tracklet.score - best.score) * share;
    best.likeness = tracklet.likeness ? joinLikeness(best.likeness, tracklet.likeness) : best.likeness;
    for (const sample of tracklet.samples) best.samples.push(sample);
  }
  return chains;
}

const isFace = ({ samples, score }: Chain, samplesOfShot: number): boolean =>
  samples.length >= Math.min(LEAST_SAMPLES, samplesOfShot / 2) &&
  (score >= SURE_SCORE || samples.filter(({ mouth }) => mouth !== null).length >= samples.length / 5);

function placeOf({ samples }: Chain) {
  const middle = (key: 'x' | 'y' | 'size'): number => median(samples.map((sample) => sample[key]));
  return { x: middle('x'), y: middle('y'), size: middle('size') };
}

/** Groups the chains by their looks. Two that are on screen together are never one person. */
function peopleOf(chains: readonly Chain[]): Person[] {
  const places = new Map(chains.map((chain) => [chain, placeOf(chain)]));
  const people: Person[] = [];
  // The longest first: their descriptors are the surest.
  for (const chain of chains.toSorted((a, b) => b.samples.length - a.samples.length)) {
    const place = places.get(chain)!;
    const isBeside = (other: Chain): boolean =>
      firstOf(other).frame < lastOf(chain).frame && firstOf(chain).frame < lastOf(other).frame;
    const isInPlace = (other: Chain): boolean => {
      const seen = places.get(other)!;
      return distance(seen, place) < place.size / 2 && Math.abs(Math.log2(seen.size / place.size)) < 0.3;
    };
    let best: { person: Person; looks: number } | undefined;
    for (const person of people) {
      const looks = unlike(person.likeness, chain.likeness) ?? SAME_PERSON + 0.01;
      if (looks > (SAME_PERSON + OTHER_PERSON) / 2 || (best && looks >= best.looks)) continue;
      // In doubt the place decides: a camera that is cut back to shows its people where they were.
      if ((looks <= SAME_PERSON || person.chains.some(isInPlace)) && !person.chains.some(isBeside))
        best = { person, looks };
    }
    if (!best) people.push({ chains: [chain], likeness: chain.likeness });
    else {
      best.person.chains.push(chain);
      if (chain.likeness) best.person.likeness = joinLikeness(best.person.likeness, chain.likeness);
    }
  }
  return people;
}

const prominence = ({ chains }: Person): number =>
  chains.reduce((sum, { samples }) => samples.reduce((more, { size }) => more + size, sum), 0);

/** Turns the tracker's fragments into people, who keep their number across gaps and cuts. */
export function linkPeople(
  tracklets: readonly Tracklet[],
  shots: readonly Span[],
  sampling: Sampling,
): Sighting[] {
  const { fps, every, width, height } = sampling;
  const samplesIn = ({ start, end }: Span): number => ((end - start) * fps) / every;
  return peopleOf(
    chainsOf(tracklets, shots, fps).filter((chain) => isFace(chain, samplesIn(shots[chain.shot]!))),
  )
    .map((person) => ({ ...person, prominence: prominence(person) }))
    .sort((a, b) => b.prominence - a.prominence)
    .flatMap(({ chains }, person) =>
      chains.map((chain) => {
        const shot = shots[chain.shot]!;
        const start =
          roundMs((firstOf(chain).frame - every) / fps) < shot.start
            ? shot.start
            : firstOf(chain).frame / fps;
        return {
          person,
          shot: chain.shot,
          start: roundMs(start),
          end: roundMs(Math.min(shot.end, (lastOf(chain).frame + every) / fps)),
          samples: chain.samples.map(({ frame, x, y, size, mouth }) => ({
            t: roundMs(frame / fps),
            x: roundFraction(x / width),
            y: roundFraction(y / height),
            h: roundFraction(size / height),
            mouth: mouth && roundFraction(mouth),
          })),
        };
      }),
    )
    .sort((a, b) => a.start - b.start);
}
