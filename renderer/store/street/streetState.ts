import { create } from 'zustand';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import { patched } from '../../../shared/general/patched.ts';
import { assemble, masterToSource, sourceIn } from '../../lib/street/cut/assemble.ts';
import type { StreetPiece, StreetSource } from '../../lib/street/cut/records.ts';
import type { StreetWork } from '../../lib/street/snapshots.ts';
import { turnTime } from '../../lib/street/turns/speakerTurns.ts';
import { turnsFor } from '../../lib/street/turns/whoTalks.ts';
import { emptyHistory } from '../../lib/undo/history.ts';

export interface StreetFields extends StreetWork {
  selectedSegmentId: string | null;
  /** In the cut's seconds. */
  playhead: number;
  playing: boolean;
  /** Why the last cut edit or export was refused. */
  error: string | null;
  framingOpen: boolean;
  /** The next click on the master shot adds a face. */
  addFaceArmed: boolean;
  /** An export is being launched. */
  rendering: boolean;
  framingFollowsTurns: boolean;
}

export const INITIAL_STREET: StreetFields = {
  sources: [],
  timeline: [],
  selectedSegmentId: null,
  playhead: 0,
  playing: false,
  error: null,
  framingOpen: false,
  addFaceArmed: false,
  rendering: false,
  history: emptyHistory(),
  people: [],
  pickedPersonId: null,
  framingFollowsTurns: true,
  whoTalks: 'manual',
};

/** The store as its operations see it. Everybody else takes `useStreet`, which joins the two. */
export const streetFields = create<StreetFields>(() => INITIAL_STREET);
export const street = streetFields.getState;

/** Subscribers hear of it only when something differs. */
export const setStreet = (patch: Partial<StreetFields>): void =>
  streetFields.setState((state) => patched(state, patch));

let idSeq = 0;
export const mintId = (name: string): string => `src-${++idSeq}-${name}`;

export const sourceOf = (id: string | undefined): StreetSource | undefined => sourceIn(street().sources, id);

export const personExists = (id: string | null | undefined): id is string =>
  street().people.some((person) => person.id === id);

/** The interviews with one of them changed; the same list when it is gone or stays the same. */
export function sourcesWith(
  id: string,
  patch: Partial<StreetSource>,
  sources = street().sources,
): StreetFields['sources'] {
  const index = sources.findIndex((source) => source.id === id);
  const next = sources[index] && patched(sources[index], patch);
  return next && next !== sources[index] ? sources.with(index, next) : sources;
}

export const patchSource = (id: string, patch: Partial<StreetSource>): void =>
  setStreet({ sources: sourcesWith(id, patch) });

export const turnsOf = (source: StreetSource) => turnsFor(source, street().whoTalks);

const assembleOnce = memoizeLast(assemble);

/** The same list as long as the cut and the interviews are the same. */
export const piecesOf = ({ timeline, sources }: Pick<StreetFields, 'timeline' | 'sources'>): StreetPiece[] =>
  assembleOnce(timeline, sources);

/** The interview under the playhead, and the time in it to a tenth of a second. */
export function underPlayhead(): { source: StreetSource; sourceSec: number } | null {
  const found = masterToSource(piecesOf(street()), street().playhead);
  const source = sourceOf(found?.sourceId);
  return found && source ? { source, sourceSec: turnTime(found.sourceSec) } : null;
}
