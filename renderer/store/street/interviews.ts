/*
 * Brings interviews into the open work and takes them out, singly or all together. Adding writes
 * the sources and their pieces in one update, then starts hashing, hearing and face scans without
 * waiting for them. Removing first releases what other stores hold under the interview's id, then
 * drops it with its pieces. When the last one goes, the whole work starts over.
 */
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../shared/street/emptySpeakerEdits.ts';
import { streetLayoutKey } from '../../lib/framing/layoutKeys.ts';
import { newPieceId } from '../../lib/pieces/pieces.ts';
import type { DroppedSource, StreetSource } from '../../lib/street/cut/records.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { useReframe } from '../previews/useReframe.ts';
import { refusedHearings, startFaceScan, transcribeAll } from './hearings.ts';
import { askHashes, persist, persistLeavingWork, takeOverRecord } from './persistence.ts';
import { INITIAL_STREET, mintId, type StreetFields, setStreet, street } from './streetState.ts';
import { useFaceScan } from './useFaceScan.ts';
import { useFollow } from './useFollow.ts';
import { useStreetInterview } from './useStreetInterview.ts';

/** Each new interview plays whole after everything that is in the cut. */
export function addSources(items: readonly DroppedSource[]): void {
  const { sources, timeline } = street();
  const added: StreetSource[] = [];
  const unheard = { words: [], edits: EMPTY_EDITS, speakers: EMPTY_SPEAKER_EDITS };
  // The path decides what is a duplicate, also within one drop: a, a and b add two interviews, and
  // a path that is open already adds none.
  for (const { path, name, durationSec } of items)
    if (![...sources, ...added].some((source) => source.path === path))
      added.push({ id: mintId(name), path, name, durationSec, status: 'pending', ...unheard });
  if (added.length === 0) return;

  const whole = added.map(({ id, durationSec }) => ({
    id: newPieceId(),
    sourceId: id,
    start: 0,
    end: durationSec,
  }));
  setStreet({ sources: [...sources, ...added], timeline: [...timeline, ...whole] });
  noteChange();
  // `sources` is still the list from before the drop, so the dialog opens only for the first
  // interviews of a work.
  if (sources.length === 0) useStreetInterview.getState().openDialog({ from: 'title' });
  // The save waits until the hashes were asked for.
  void askHashes(added).then(persist);
  // The ids keep this to the new interviews; without them, earlier ones with an error would be
  // heard again too.
  void transcribeAll(added.map(({ id }) => id));
  for (const { id } of added) startFaceScan(id);
}

/** Stops what runs for an interview, and forgets what other stores hold of it. */
function release(sourceId: string): void {
  // The framing stores know an interview by its layout key, the others by its plain id.
  useReframe.getState().clear(streetLayoutKey(sourceId));
  useLayoutDoc.getState().clear(streetLayoutKey(sourceId));
  useFollow.getState().clearSource(sourceId);
  useFaceScan.getState().cancel(sourceId);
  refusedHearings.delete(sourceId);
}

/** Lets go of the open work; whatever is not given starts as on a new page. */
export function startOver(fields: Partial<StreetFields>): void {
  // Has to come before the store is set back, since that takes away the list of ids to release.
  for (const { id } of street().sources) release(id);
  takeOverRecord(null);
  setStreet({ ...INITIAL_STREET, ...fields });
  useStreetInterview.getState().clearStageHistory();
  noteChange();
}

export function reset(): void {
  // Must run first: after `startOver` the store no longer holds the work that is being left.
  persistLeavingWork();
  startOver({});
}

export function removeSource(sourceId: string): void {
  const { sources: before, timeline, framingFollowsTurns, playhead, error, rendering } = street();
  const sources = before.filter(({ id }) => id !== sourceId);
  if (sources.length === 0) {
    // These four are handed on because `startOver` would set them back to their initial values.
    startOver({ framingFollowsTurns, playhead, error, rendering });
    return;
  }
  release(sourceId);
  // The selection is dropped even when the selected piece belongs to an interview that stays.
  setStreet({
    sources,
    timeline: timeline.filter((segment) => segment.sourceId !== sourceId),
    selectedSegmentId: null,
  });
  noteChange();
}
