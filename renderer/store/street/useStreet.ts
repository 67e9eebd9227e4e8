/*
 * Gathers the Street mode's operations from their modules into one object and merges it into the
 * store that already holds the mode's fields. Components can then select fields and operations
 * through one hook, while modules that need just the data import `streetState.ts`. Both names
 * stand for the same store, so a write through `setStreet` reaches subscribers of either.
 */
import type { StoreApi, UseBoundStore } from 'zustand';
import { askLeftTab } from '../../lib/shell/panelAsks.ts';
import { assembledDuration } from '../../lib/street/cut/assemble.ts';
import * as cutEdits from './cutEdits.ts';
import { exportVideo } from './exportStreet.ts';
import { reseedFraming } from './framing/derivation.ts';
import { ensureFraming } from './framing/ensureFraming.ts';
import { frameAllTurns, frameTurnFrom, resetFraming } from './framing/frameTurns.ts';
import { punchInOn, punchOutFrom } from './framing/punches.ts';
import { receiveProgress, relisten, startFaceScan, transcribeAll } from './hearings.ts';
import { addSources, removeSource, reset } from './interviews.ts';
import { refollowAddedPerson } from './people/addedFollows.ts';
import * as addedPeople from './people/addedPeople.ts';
import * as faces from './people/faces.ts';
import * as roster from './people/roster.ts';
import * as turns from './people/turns.ts';
import { persist } from './persistence.ts';
import { dropSources, restore } from './restore.ts';
import { piecesOf, type StreetFields, setStreet, street, streetFields } from './streetState.ts';
import { streetUndo } from './streetUndo.ts';
import * as transcriptEdits from './transcriptEdits.ts';

/**
 * The star imports are spread whole, so an export added to one of those modules becomes a store
 * operation too. Where two spreads share a name, the later one wins.
 */
const operations = {
  ...{ addSources, removeSource, reset, dropSources, restore, persist, exportVideo },
  ...{ transcribeAll, relisten, receiveProgress, rescanFaces: startFaceScan, refollowAddedPerson },
  ...{ ensureFraming, reseedFraming, resetFraming, frameTurnFrom, frameAllTurns, punchInOn, punchOutFrom },
  ...cutEdits,
  ...transcriptEdits,
  ...roster,
  ...faces,
  ...addedPeople,
  ...turns,
  undo: streetUndo.undo,
  redo: streetUndo.redo,
  // Worked out from the current state at the call. Calling it does not subscribe a component to
  // the cut.
  pieces: () => piecesOf(street()),
  durationSec: () => assembledDuration(piecesOf(street())),
  select: (selectedSegmentId: string | null) => setStreet({ selectedSegmentId }),
  // Clamped at the start only: -2 becomes 0, while a time past the end is kept as given.
  setPlayhead: (masterSec: number) => setStreet({ playhead: Math.max(0, masterSec) }),
  setPlaying: (playing: boolean) => setStreet({ playing }),
  /** Boxes are placed on a picture that stands still. */
  setFramingOpen: (framingOpen: boolean) =>
    setStreet(framingOpen ? { framingOpen, playing: false } : { framingOpen, addFaceArmed: false }),
  // Arming also asks for the media tab on the left; disarming leaves the tabs alone. Closing the
  // framing disarms it as well.
  armAddFace(addFaceArmed: boolean) {
    if (addFaceArmed) askLeftTab('street', 'media');
    setStreet({ addFaceArmed });
  },
};

export type StreetState = StreetFields & typeof operations;

/** The Street interview mode: its interviews, their cut, and who talks when. */
export const useStreet = streetFields as UseBoundStore<StoreApi<StreetState>>;
// The cast above only changes the type. This merge puts the operations in, so they exist once this
// module has been loaded.
useStreet.setState(operations);
