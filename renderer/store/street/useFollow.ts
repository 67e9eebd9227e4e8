/*
 * Follows people added by a click through their interview, one host run for each click, and keeps
 * the merged path under interview and track. A new run replaces the entry of the earlier one, and
 * its token tells whether an answer still belongs to it. When a run ends well, its path is written
 * into the layout document's regions and the interview's derived framing is marked as outdated.
 */
import { create } from 'zustand';
import { lumvex } from '../../../bridge/client.ts';
import { without } from '../../../shared/general/without.ts';
import type { FaceTrack } from '../../../shared/records/people.ts';
import type { AddedPerson } from '../../../shared/records/streetProject.ts';
import { streetLayoutKey } from '../../lib/framing/layoutKeys.ts';
import { inSpans, upgradeAddedRegions } from '../../lib/street/framing/addedPeople.ts';
import { joinedPairs } from '../../lib/street/framing/joinedPairs.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { outdateDerivedFramings } from './framing/derivedFramings.ts';
import { orNull, runTokens } from './hostRuns.ts';

type Path = Pick<FaceTrack, 'samples' | 'spans'>;

export interface FollowEntry extends Path {
  status: 'following' | 'done' | 'not-found' | 'failed';
  token: string | null;
  /** How many clicks the person had when the run started. */
  clicks: number;
}

interface FollowState {
  byKey: Readonly<Record<string, FollowEntry>>;
  /** With `onlyClick` a settled run is continued from that click alone. */
  follow(
    sourceId: string,
    path: string,
    person: AddedPerson,
    isCurrent: () => boolean,
    onlyClick?: number,
  ): Promise<void>;
  cancel(sourceId: string, track: number): void;
  /** Cancels the runs of an interview, except those of the given tracks. */
  clearSource(sourceId: string, keptTracks?: readonly number[]): void;
}

export const followKey = (sourceId: string, track: number): string => `${sourceId}:${track}`;

const NOWHERE: Path = { samples: [], spans: [] };
const newToken = runTokens('f');

/** Where both have followed the face, the newer one holds. */
function mergeFollowed(earlier: Path | null | undefined, next: Path): Path {
  // Earlier samples inside the newer spans are dropped: with samples at 3, 4 and 5 and a new span
  // from 3.5 to 4.5, those at 3 and 5 stay beside the new ones.
  const kept = earlier?.samples.filter(({ t }) => !inSpans(next, t)) ?? [];
  // Spans without any length are left out before the rest is joined.
  const spans = joinedPairs(
    [...(earlier?.spans ?? []), ...next.spans].filter(([start, end]) => end - start > 1e-9),
  );
  return { samples: [...kept, ...next.samples].sort((a, b) => a.t - b.t), spans };
}

/** Where the engine followed the people whom the user added by a click. */
export const useFollow = create<FollowState>((set, get) => ({
  byKey: {},

  async follow(sourceId, path, person, isCurrent, onlyClick) {
    const { track, clicks } = person;
    const key = followKey(sourceId, track);
    // Has to be read before the cancel below, which removes the entry that a continued run builds
    // on.
    const before = get().byKey[key];
    const continues =
      onlyClick !== undefined && (before?.status === 'done' || before?.status === 'not-found');
    let followed: Path = continues ? { samples: before.samples, spans: before.spans } : NOWHERE;
    // A person who was found stays found, even if the further click meets no face.
    let isFound = continues && before.status === 'done';
    const put = (status: FollowEntry['status'], where: Path, token: string | null = null): void =>
      set({ byKey: { ...get().byKey, [key]: { status, ...where, token, clicks: clicks.length } } });

    get().cancel(sourceId, track);
    const token = newToken();
    put('following', followed, token);
    // Goes through the indexes of the clicks, since the host gets the whole list together with the
    // one to start from.
    for (const from of continues ? [onlyClick] : clicks.keys()) {
      const { t } = clicks[from]!;
      // Tells the host which stretches are settled, without the one around this click, as that is
      // to be followed again. With 3 to 4 followed, a click at 9 passes that span on, and a click
      // at 3.5 doesn't.
      const known = followed.spans.filter(([start, end]) => t < start || t > end);
      const result = await orNull(() => lumvex().followPerson(path, { clicks, from, known }, token));
      // Checked after each answer: a cancelled or replaced run must neither write its result nor
      // ask for the next click.
      if (get().byKey[key]?.token !== token || !isCurrent()) return;
      // Keeps what the earlier clicks gave. A failed entry is not continued, so the next run goes
      // through all clicks again.
      if (!result) return put('failed', followed);
      isFound ||= result.snapped !== null;
      followed = mergeFollowed(followed, result);
    }
    // If no click met a face, the path is emptied, and the layout document isn't touched.
    if (!isFound) return put('not-found', NOWHERE);
    put('done', followed);
    useLayoutDoc
      .getState()
      .patchRegions(streetLayoutKey(sourceId), (doc) => upgradeAddedRegions(doc, person, followed));
    outdateDerivedFramings([sourceId]);
  },

  cancel(sourceId, track) {
    const key = followKey(sourceId, track);
    const entry = get().byKey[key];
    if (!entry) return;
    const { token } = entry;
    if (token) void orNull(() => lumvex().cancelFollow(token));
    set({ byKey: without(get().byKey, [key]) });
  },

  clearSource(sourceId, keptTracks = []) {
    for (const key of Object.keys(get().byKey)) {
      // Cuts at the last colon because an id may contain colons itself. Building the key again
      // then proves the owner: "x:5:7" belongs to "x:5", and a mere test of the beginning would
      // give it to "x" as well.
      const track = Number(key.slice(key.lastIndexOf(':') + 1));
      if (key === followKey(sourceId, track) && !keptTracks.includes(track)) get().cancel(sourceId, track);
    }
  },
}));

export const followOf = (sourceId: string, track: number): FollowEntry | undefined =>
  useFollow.getState().byKey[followKey(sourceId, track)];
