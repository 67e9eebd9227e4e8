/*
 * Binds the edits in the clips store to the shared cut and zoom target types, reading the state
 * anew on each call so that a kept target never serves old edits.
 */
import type { CutTarget } from '../../lib/timeline/cutTarget.ts';
import type { ZoomTarget } from '../../lib/zooms/zoomTarget.ts';
import type { ClipsHistory } from './clipsState.ts';
import { highlightById } from './selectors.ts';
import { useClips } from './useClips.ts';

const clips = useClips.getState;
/**
 * One constant, so repeated reads without a highlight return the same array.
 */
const NO_ZOOMS = [] as const;

export const CLIPS_CUT_TARGET: CutTarget<ClipsHistory> = {
  edits: () => clips().wordEdits,
  write: (next) => clips().writeWordEdits(next),
  begin: (label) => clips().beginClipsEdit(label),
  cancel: (mark) => clips().cancelClipsEdit(mark),
};

export const clipsZoomTarget = (id: string): ZoomTarget => ({
  zooms: () => highlightById(clips(), id)?.zooms ?? NO_ZOOMS,
  write: (next) => clips().writeHighlightZooms(id, next),
  edit: (next, label) => clips().editHighlightZooms(id, next, label),
  bounds: () => highlightById(clips(), id) ?? { start: 0, end: 0 },
});
