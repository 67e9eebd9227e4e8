/*
 * Draws the draggable marks of one source over the frame lane: its shot changes and its pins,
 * projected from source time onto the assembled cut. A drag goes the other way, from the pointer
 * to a time in the cut and on to source time, and writes a new layout document to the store. Keys
 * include the piece's place in the cut, so a mark that shows up in two pieces stays distinct.
 */
import type { MouseEvent, PointerEvent } from 'react';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { retimeKeyframe } from '../../../lib/framing/keyframes.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { retimeBoundary, updateRegion } from '../../../lib/framing/segments.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import { type PinMark, projectEdges, projectPins } from '../../../lib/street/dock/frameCells.ts';
import { type PieceHit, pieceTime } from '../../../lib/street/dock/inPieces.ts';
import { timeToPx } from '../../../lib/timeline/viewWindow.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { removeKeyframeAt } from '../../../store/framing/editLayout.ts';
import { useLayoutDoc } from '../../../store/framing/useLayoutDoc.ts';
import { useStreetFraming } from '../../../store/street/useStreetPeople.ts';
import { useStreetPieces } from '../../../store/street/useStreetPieces.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { usePressGesture } from '../../timeline/usePressGesture.ts';
import styles from './StreetLanes.module.css';

/**
 * Retimes one pin and returns the resulting document. The mark's indexes address the arrays of
 * `doc` directly, so the mark must have been projected from this same document.
 */
function withPinAt(doc: LayoutDoc, pin: PinMark, sourceSec: number): LayoutDoc {
  const { start, end } = doc.segments[pin.segmentIndex]!;
  return updateRegion(doc, pin.segmentIndex, pin.regionIndex, (region) =>
    retimeKeyframe(region, pin.keyframeIndex, sourceSec, start, end),
  );
}

/** One interview's changes of shot and hand-placed pins, to be dragged in time. */
export function FrameMarks({ sourceId }: { sourceId: string }) {
  const { scale, seek, timeAt } = useDock();
  const pieces = useStreetPieces();
  const doc = useStreetFraming(sourceId)?.doc;
  const beginPress = usePressGesture();
  // Without a layout document there is nothing to mark.
  if (!doc) return null;
  const layoutKey = streetLayoutKey(sourceId);
  // Taken without subscribing, since these are only called; the document itself comes from the
  // hook above, which does follow changes.
  const { beginGesture, update } = useLayoutDoc.getState();

  /** `moved` works on the document of the press, so that what a drag passed over comes back with the pointer. */
  const drag = (
    press: PointerEvent,
    { piece }: PieceHit,
    label: string,
    moved: (sourceSec: number) => LayoutDoc,
  ) =>
    beginPress(press, {
      slop: 0,
      // Opens the gesture under its undo label before any update of the drag arrives.
      onStart: () => beginGesture(layoutKey, label),
      // The held piece stays fixed for the whole drag, so the pointer is read against that piece
      // even when it passes over others. Starting from the document of the press, a pin dragged
      // from 4 s to 6 s and back to 5 s ends up exactly as if it had gone straight to 5 s.
      onMove: ({ clientX }) => update(layoutKey, () => moved(pieceTime(piece, timeAt(clientX)))),
    });

  // The number of pins is checked when the menu opens: with one left in the region, the item is
  // disabled and gives its reason.
  const openMenu = (event: MouseEvent, { segmentIndex, regionIndex, keyframeIndex }: PinMark) => {
    event.preventDefault();
    const item = {
      id: 'delete',
      label: 'Delete pin',
      disabled: doc.segments[segmentIndex]!.regions[regionIndex]!.keyframes.length <= 1,
      disabledReason: 'A box needs at least one pin',
    };
    openContextMenu(event, [item], () =>
      removeKeyframeAt(layoutKey, segmentIndex, regionIndex, keyframeIndex),
    );
  };

  return (
    <>
      {projectEdges(doc, pieces, sourceId).map((edge) => (
        <i
          key={`${edge.lastSeg}:${edge.piece.at}`}
          className={styles.shotChange}
          style={{ left: timeToPx(edge.masterSec, scale) }}
          title="Drag to move this shot change"
          onPointerDown={(press) =>
            drag(press, edge, UNDO_LABEL.framingLayout, (sourceSec) =>
              retimeBoundary(doc, edge.lastSeg, sourceSec),
            )
          }
        />
      ))}
      {projectPins(doc, pieces, sourceId).map((pin) => (
        <button
          key={`${pin.segmentIndex}:${pin.regionIndex}:${pin.keyframeIndex}:${pin.piece.at}`}
          type="button"
          className={styles.pin}
          style={{ left: timeToPx(pin.masterSec, scale) }}
          title="Drag to move this pin — right-click to delete it"
          data-space-plays
          onPointerDown={(press) => {
            // A pointer press seeks here, before the drag begins. The click handler below answers
            // only clicks with a detail of 0, which come from the keyboard, so one press does not
            // seek twice.
            seek(pin.masterSec);
            drag(press, pin, UNDO_LABEL.framingPinMove, (sourceSec) => withPinAt(doc, pin, sourceSec));
          }}
          onClick={({ detail }) => detail === 0 && seek(pin.masterSec)}
          onContextMenu={(event) => openMenu(event, pin)}
        />
      ))}
    </>
  );
}
