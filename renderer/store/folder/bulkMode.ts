import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { installModeActions } from '../../lib/modes/modeActions.ts';
import type { PieceTarget } from '../../lib/pieces/pieceTarget.ts';
import { runIsGoing } from '../../lib/projects/projectTexts.ts';
import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { clipModeActions } from '../queue/clipModeActions.ts';
import { clipPieceTarget } from '../queue/clipPieceTarget.ts';
import { clipPlayback } from '../queue/clipPlayback.ts';
import { listSteps } from '../queue/listSteps.ts';
import { removeVideo } from '../queue/removeVideo.ts';
import { bulkSteps, useBulk } from './useBulk.ts';

const bulk = useBulk.getState;

export const bulkPlayback = clipPlayback('bulk', useBulk, selectedBulkClip);

/** The pieces of a video of the Folder batch. */
export const bulkPieceTarget = (clipId: string): PieceTarget =>
  clipPieceTarget(clipId, () => bulk().clips.find(({ id }) => id === clipId), {
    writePieces: bulk().writePieces,
    begin: bulk().beginBulkTrim,
    cancel: bulk().cancelBulkTrim,
    selectedPieceId: () => bulk().selectedPieceId,
    selectPiece: bulk().selectPiece,
  });

export const removeBulkVideo = (id: string): void =>
  removeVideo('bulk', id, {
    ...bulk(),
    clips: () => bulk().clips,
    // A video that came back into a batch would be exported and charged with the others, though nobody confirmed it.
    refusal: () => (bulk().running ? runIsGoing('bulk') : null),
  });

/** Connects Folder to the undo, the keys and the timeline that all modes share. */
export function installBulkMode(): void {
  registerUndoDomain('bulk', bulkSteps);
  registerUndoDomain('bulk', listSteps.bulk.domain);
  installModeActions(
    'bulk',
    clipModeActions({
      playback: bulkPlayback,
      clipOnStage: () => selectedBulkClip(bulk()),
      pieceTarget: bulkPieceTarget,
      whenEmpty: 'Add a folder of videos first',
    }),
  );
}
