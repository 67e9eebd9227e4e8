import { isWholeShot } from '../../../../shared/framing/tracks.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { SPEAKER_LOW_CONF, type SpeakerTurn } from './speakerTurns.ts';

const FACE_MATCH_SHARE = 0.6;
const FACE_MATCH_MIN_SEC = 2;
const FLOOR_EPS = 1e-9;

/** A sum of decimals that misses a limit only by rounding reaches it. */
export const reaches = (value: number, least: number): boolean => value >= least - FLOOR_EPS;

/** Whether a voice and a face were together long enough, and mostly with each other, to be one person. */
export const isClearMatch = (togetherSec: number, allSec: number): boolean =>
  reaches(togetherSec, FACE_MATCH_MIN_SEC) && reaches(togetherSec / allSec, FACE_MATCH_SHARE);

interface Talk {
  sec: number;
  /** Each second weighted by how sure its turn is. */
  confSec: number;
}

export interface FaceMatch {
  person: string | null;
  confident: boolean;
}

/** Track → person → how long they talk while that face is framed alone. */
function overlapTotals(turns: readonly SpeakerTurn[], doc: LayoutDoc): Map<number, Map<string, Talk>> {
  const totals = new Map<number, Map<string, Talk>>();
  for (const segment of doc.segments.filter(({ layout }) => layout === 'single'))
    for (const track of new Set(segment.regions.map((region) => region.track))) {
      if (isWholeShot(track)) continue;
      const people = totals.get(track) ?? new Map<string, Talk>();
      totals.set(track, people);
      for (const { start, end, person, conf, forced } of turns) {
        const overlap = Math.min(end, segment.end) - Math.max(start, segment.start);
        if (person === null || overlap <= 0) continue;
        const { sec, confSec } = people.get(person) ?? { sec: 0, confSec: 0 };
        people.set(person, { sec: sec + overlap, confSec: confSec + overlap * (forced ? 1 : conf) });
      }
    }
  return totals;
}

function bestOf(people: ReadonlyMap<string, Talk>): FaceMatch {
  if (people.size === 0) return { person: null, confident: false };
  const [person, { sec, confSec }] = [...people].reduce((best, one) =>
    one[1].sec > best[1].sec ? one : best,
  );
  const allSec = [...people.values()].reduce((sum, talk) => sum + talk.sec, 0);
  return {
    person,
    confident: isClearMatch(sec, allSec) && reaches(confSec / sec, SPEAKER_LOW_CONF),
  };
}

/** Whose face each track is, going by who talks while it is framed. */
export const faceMatches = (turns: readonly SpeakerTurn[], doc: LayoutDoc): Map<number, FaceMatch> =>
  new Map(Array.from(overlapTotals(turns, doc), ([track, people]) => [track, bestOf(people)]));
