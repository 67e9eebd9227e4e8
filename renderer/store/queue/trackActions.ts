import type { Piece } from '../../../shared/records/pieces.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import type { PieceTarget } from '../../lib/pieces/pieceTarget.ts';
import type { CutTarget } from '../../lib/timeline/cutTarget.ts';
import type { ClipPlayback, PlayedClip } from './clipPlayback.ts';

/** What a clip of the Edit queue and a video of the Folder batch have in common. */
export type TrackClip = PlayedClip & { path: string };

/** What a store of clips lends to the track and the transcript of its clip on stage. */
export interface TrackActions {
  playback: ClipPlayback;
  pieceTarget(clipId: string): PieceTarget;
  cutTarget(clipId: string): CutTarget;
  /** One undo step; `pieces` where a restored word made them grow. */
  setWordEdits(clipId: string, edits: WordEdits, pieces?: readonly Piece[]): void;
  /** Shows a source frame without moving the playhead. */
  previewFrame(sourceSec: number): void;
}
