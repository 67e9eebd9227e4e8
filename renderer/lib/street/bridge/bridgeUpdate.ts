/*
 * Runs the bridge for one interview and spreads its outcome over the whole project state. New
 * links belong to that interview alone, but a merge removes a person from the shared list, so the
 * other interviews, the picked person and the undo history must follow. The patch is computed once
 * on the current state and replayed on each snapshot, rather than decided anew there.
 */
import { patched } from '../../../../shared/general/patched.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../../shared/street/emptySpeakerEdits.ts';
import { rekeyScanFaces, type ScanMatches } from '../framing/scanMatches.ts';
import { backfillHistory, type StreetWork } from '../snapshots.ts';
import type { VoicedWord } from '../turns/speakerTurns.ts';
import {
  applyBridge,
  applyBridgePatch,
  type BridgeOptions,
  type BridgePatch,
  mergedPerson,
  mergeEdits,
  type SpeakerTracks,
  usableMerges,
} from './applyBridge.ts';

/**
 * Counts links of voices, of faces and of forced stretches; a forced stretch without a person adds
 * nothing. These ids shield a placeholder from being merged away.
 */
const peopleUsedOutside = (sources: StreetWork['sources'], sourceId: string): Set<string> =>
  new Set(
    sources
      .filter(({ id }) => id !== sourceId)
      .flatMap(({ speakers: { map, faces, forced } }) => [
        ...Object.values(map),
        ...Object.values(faces),
        ...forced.flatMap(({ person }) => person ?? []),
      ]),
  );

/** The names of scanned faces are carried to their twins in the framing. */
export const withCarriedNames = (speakers: SpeakerEdits, matches: ScanMatches | undefined): SpeakerEdits =>
  matches ? patched(speakers, { faces: rekeyScanFaces(speakers.faces, matches) }) : speakers;

/**
 * Without this, an undo would bring back a state from before the bridge, with merged people
 * present again and new ones gone.
 */
export const backfillBridge = (
  history: StreetWork['history'],
  sourceId: string,
  patch: BridgePatch,
  matches?: ScanMatches,
): StreetWork['history'] =>
  backfillHistory(history, (snap) => {
    // Names are carried to the new face keys before the patch is applied, so that a name already
    // given to a face wins over the patch's.
    const own = withCarriedNames(snap.speakers[sourceId] ?? EMPTY_SPEAKER_EDITS, matches);
    const bridged = applyBridgePatch(patch, own, snap.people);
    // Checked against the snapshot's own people, since an older step may lack one side of a merge.
    const merges = usableMerges(patch, snap.people);
    const speakers = Object.entries(snap.speakers).map(([id, edits]) => [
      id,
      id === sourceId ? bridged.speakers : mergeEdits(edits, merges),
    ]);
    return patched(snap, {
      people: bridged.people,
      speakers: patched(snap.speakers, Object.fromEntries(speakers)),
    });
  });

export interface EngineFraming {
  speakerTracks: SpeakerTracks | undefined;
  draft: LayoutDoc | undefined;
}

export interface BridgeUpdateOptions extends Omit<BridgeOptions, 'usedElsewhere'> {
  /** The given speaker edits differ from the stored ones, and must be written in any case. */
  edited?: boolean;
  /**
   * Used for the history only: the `speakers` given to `bridgeUpdate` are taken as they come.
   */
  matches?: ScanMatches;
  /** Off where the result belongs to the step that was just recorded. */
  backfill?: boolean;
}

/** What the store must change for one run of the bridge; null for nothing. */
export function bridgeUpdate(
  state: StreetWork,
  sourceId: string,
  speakers: SpeakerEdits,
  words: readonly VoicedWord[],
  { speakerTracks, draft }: EngineFraming,
  { edited, matches, backfill = true, ...options }: BridgeUpdateOptions = {},
): Pick<StreetWork, 'people' | 'pickedPersonId' | 'sources' | 'history'> | null {
  const usedElsewhere = peopleUsedOutside(state.sources, sourceId);
  const bridged = applyBridge(speakers, state.people, words, speakerTracks, draft, {
    ...options,
    usedElsewhere,
  });
  // `changed` compares with the given edits, not the stored ones, so an edit made before the call
  // shows only through `edited`.
  if (!bridged.changed && !edited) return null;
  // The picked person and the other interviews are moved with the same merges; otherwise they
  // could point to a person who has just left the list.
  const merges = usableMerges(bridged.patch, state.people);
  return {
    people: bridged.people,
    pickedPersonId: mergedPerson(state.pickedPersonId, merges),
    sources: state.sources.map((source) =>
      patched(source, {
        speakers: source.id === sourceId ? bridged.speakers : mergeEdits(source.speakers, merges),
      }),
    ),
    history: backfill ? backfillBridge(state.history, sourceId, bridged.patch, matches) : state.history,
  };
}
