/*
 * Offers the dock's piece tools: a split at the time the player shows, and a way back to the whole
 * clip. The second button appears only once the pieces differ from the default single one.
 */
import { splitRefusalText } from '../../lib/keys/editorKeys.ts';
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import { clipBounds, clipPieces, describesDefaultPiece } from '../../lib/pieces/clipPieces.ts';
import { resetPieces, splitAt } from '../../lib/pieces/pieceTarget.ts';
import { shownTime } from '../../lib/player/transport.ts';
import type { TrackActions, TrackClip } from '../../store/queue/trackActions.ts';
import { showToast } from '../../store/shell/toast.ts';
import { Button } from '../controls/Button.tsx';
import { IconScissors } from '../controls/Icons.tsx';

/** The dock's tools for the pieces of a clip. */
export function EditToolbar({ clip, actions }: { clip: TrackClip; actions: TrackActions }) {
  const { transport } = actions.playback;

  function split(): void {
    // The target and the time are both read at the press, not at render. An answer means the split
    // was refused, and its reason becomes a toast; no answer leaves nothing more to do.
    const refusal = splitAt(actions.pieceTarget(clip.id), shownTime(transport));
    if (refusal) showToast(splitRefusalText(refusal));
  }

  return (
    <>
      <Button look="icon" aria-label="Split" title={withKey('Split', 'split')} onClick={split}>
        <IconScissors size={14} />
      </Button>
      {!describesDefaultPiece(clipBounds(clip), clipPieces(clip)) && (
        <Button
          look="link"
          title="Go back to exporting the whole clip. You can undo this."
          onClick={() => resetPieces(actions.pieceTarget(clip.id), transport)}
        >
          Whole clip
        </Button>
      )}
    </>
  );
}
