import { patched } from '../../../shared/general/patched.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import type { SpeakerEdits, StreetPerson } from '../../../shared/records/streetProject.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { sameSaved } from '../flush/sameSaved.ts';
import type { HistoryEntry, UndoHistory } from '../undo/history.ts';
import type { StreetSegment, StreetSource } from './cut/records.ts';
import type { WhoTalks } from './turns/whoTalks.ts';

/** What the user has made of the interviews. */
export interface StreetWork {
  sources: readonly StreetSource[];
  timeline: readonly StreetSegment[];
  people: readonly StreetPerson[];
  pickedPersonId: string | null;
  whoTalks: WhoTalks;
  history: UndoHistory<StreetSnapshot>;
}

/** The framings that nobody had placed by hand, by interview. */
export type DerivedFramings = Readonly<Record<string, { doc: LayoutDoc; dirty: boolean }>>;

export interface StreetSnapshot extends Pick<StreetWork, 'timeline' | 'people' | 'whoTalks'> {
  edits: Readonly<Record<string, WordEdits>>;
  speakers: Readonly<Record<string, SpeakerEdits>>;
  derived?: DerivedFramings;
}

export const snapshot = ({ sources, timeline, people, whoTalks }: StreetWork): StreetSnapshot => ({
  timeline,
  edits: Object.fromEntries(sources.map(({ id, edits }) => [id, edits])),
  speakers: Object.fromEntries(sources.map(({ id, speakers }) => [id, speakers])),
  people,
  whoTalks,
});

/** Adding and removing interviews is no undo step: those added since stay in the cut, those removed stay out. */
function timelineOf({ sources, timeline }: StreetWork, snap: StreetSnapshot): readonly StreetSegment[] {
  const loaded = snap.timeline.filter(({ sourceId }) => sources.some(({ id }) => id === sourceId));
  const added = timeline.filter(({ sourceId }) => !(sourceId in snap.edits));
  return added.length === 0 && loaded.length === snap.timeline.length ? snap.timeline : [...loaded, ...added];
}

export const applySnapshot = (state: StreetWork, snap: StreetSnapshot): Omit<StreetWork, 'history'> => ({
  timeline: timelineOf(state, snap),
  people: snap.people,
  whoTalks: snap.whoTalks,
  sources: state.sources.map((source) =>
    patched(source, {
      edits: snap.edits[source.id] ?? source.edits,
      speakers: snap.speakers[source.id] ?? source.speakers,
    }),
  ),
  pickedPersonId: snap.people.some(({ id }) => id === state.pickedPersonId) ? state.pickedPersonId : null,
});

/** Writes what happened outside any step into every step, so that undo doesn't take it back. */
export function backfillHistory(
  { past, future }: StreetWork['history'],
  patch: (snap: StreetSnapshot) => StreetSnapshot,
): StreetWork['history'] {
  const fill = (entry: HistoryEntry<StreetSnapshot>) => patched(entry, { snap: patch(entry.snap) });
  return { past: past.map(fill), future: future.map(fill) };
}

type Framed = Pick<StreetWork, 'sources' | 'whoTalks'>;

/** The interviews whose framing no longer fits after an undo or a redo. */
export const reseedTargets = (state: Framed, next: Framed): string[] =>
  next.sources.flatMap(({ id, speakers }, index) =>
    state.whoTalks === next.whoTalks && sameSaved(state.sources[index]?.speakers, speakers) ? [] : id,
  );
