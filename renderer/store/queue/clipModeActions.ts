import type { ModeActions, ModeKeys } from '../../lib/modes/modeActions.ts';
import { type PieceTarget, pieceSplitKeys } from '../../lib/pieces/pieceTarget.ts';
import { missingOf } from '../../lib/queue/unreadable.ts';
import type { ClipPlayback } from './clipPlayback.ts';

interface ClipMode {
  playback: ClipPlayback;
  clipOnStage(): { id: string; durationSec: number } | null;
  pieceTarget(clipId: string): PieceTarget;
  /** What the keys say without a clip. */
  whenEmpty: string;
}

/** The key actions of Edit and Folder, which both work on the clip on stage. */
export function clipModeActions({ playback, clipOnStage, pieceTarget, whenEmpty }: ClipMode): ModeActions {
  const { transport, subscribePlaying } = playback;

  function keys(): ModeKeys {
    const clip = clipOnStage();
    if (!clip) return {};
    const target = pieceTarget(clip.id);
    return {
      pieceSplit: clip.durationSec > 0 ? pieceSplitKeys(target, transport) : null,
      piece: {
        selected: target.pieces().length > 1 && target.selected() !== null,
        clear: () => target.select(null),
      },
    };
  }

  return { transport, subscribePlaying, keys, missing: () => missingOf(clipOnStage(), whenEmpty) };
}
