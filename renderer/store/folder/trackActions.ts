import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { previewFrameOn } from '../../lib/player/previewFrameOn.ts';
import { getVideoEl } from '../../lib/player/videoElements.ts';
import type { CutTarget } from '../../lib/timeline/cutTarget.ts';
import type { TrackActions } from '../queue/trackActions.ts';
import { bulkPieceTarget, bulkPlayback } from './bulkMode.ts';
import { useBulk } from './useBulk.ts';

const bulk = useBulk.getState;

const bulkCutTarget = (clipId: string): CutTarget => ({
  edits: () => bulk().clips.find(({ id }) => id === clipId)?.wordEdits ?? EMPTY_EDITS,
  write: (next) => bulk().writeWordEdits(clipId, next),
  begin: (label) => bulk().beginBulkTrim(clipId, label),
  cancel: bulk().cancelBulkTrim,
});

export const BULK_ACTIONS: TrackActions = {
  playback: bulkPlayback,
  pieceTarget: bulkPieceTarget,
  cutTarget: bulkCutTarget,
  setWordEdits: (...change) => bulk().setWordEdits(...change),
  previewFrame: (sourceSec) => previewFrameOn(bulkPlayback.transport, getVideoEl('bulk'), sourceSec),
};
