/*
 * Shows zooms as blocks on the dock's time axis and turns drags, keys and menu picks into changes
 * of them. Zooms are first turned into slices, since a finished cut may show only parts of one,
 * and the slices are then placed in pixels. Pointer drags and key nudges both go through
 * beginChange, which returns an object with move, end and cancel. During a drag, a list held here
 * can be drawn in place of the stored one.
 */
import { Fragment, type KeyboardEvent, type MouseEvent, type PointerEvent, useMemo, useState } from 'react';
import { roundMs } from '../../../../shared/records/time.ts';
import type { Zoom } from '../../../../shared/records/zooms.ts';
import { arrowDirection } from '../../../lib/keys/arrowDirection.ts';
import { EXTRA_WINDOW_KEYS } from '../../../lib/menu/menuKeys.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import type { Edge } from '../../../lib/pieces/edgeDrag.ts';
import { placeBlocks } from '../../../lib/timeline/laneBlocks.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { moveZoom, resizeZoom } from '../../../lib/zooms/zoomList.ts';
import { pickZoomItem, REMOVE_ZOOM, zoomMenuItems } from '../../../lib/zooms/zoomMenu.ts';
import { edgeDragSec, type ZoomSlice, zoomLabel, zoomSlices } from '../../../lib/zooms/zoomSlices.ts';
import { zoomDrag } from '../../../lib/zooms/zoomTarget.ts';
import { useDock } from '../dockContext.ts';
import { EdgeSlider } from '../EdgeSlider.tsx';
import { usePressGesture } from '../usePressGesture.ts';
import { AddZoomButton, type ZoomLaneProps } from './AddZoomButton.tsx';
import styles from './Lane.module.css';
import { blockStyle, Lane } from './Lane.tsx';

/**
 * In pixels. Handles lie inside the block and appear from a width of 18 on, where two of them
 * still leave 6 to grab.
 */
const EDGE_W = 6;
const KEY_STEP_SEC = 0.1;

/** The zooms of one clip, to be moved, resized, restyled, removed and added. */
export function ZoomLane(props: ZoomLaneProps) {
  const { target, zooms, spans } = props;
  const { scale, window, seek, timeAt } = useDock();
  const beginPress = usePressGesture();
  // Set only through beginChange, and only with spans; null means that the stored list is drawn.
  const [held, setHeld] = useState<readonly Zoom[] | null>(null);
  // The add button gets this list too, so its refusal follows a drag that is still running.
  const shown = held ?? zooms;
  const slices = useMemo(() => zoomSlices(shown, spans), [shown, spans]);

  /** Without an edge it moves the whole zoom. `move` takes the seconds from where it began. */
  function beginChange(slice: ZoomSlice, edge?: Edge) {
    // The start is taken once, and each move brings the whole travel since then: a zoom at 4 s
    // moved by 0.2 and then by 0.5 is asked to stand at 4.5, not 4.7.
    const { id, start } = slice.zoom;
    const apply = (list: readonly Zoom[], travelSec: number) =>
      edge
        ? resizeZoom(list, id, edge, edgeDragSec(slice, edge, roundMs(travelSec)), target.bounds())
        : moveZoom(list, id, start + roundMs(travelSec), target.bounds());
    return zoomDrag(target, edge ? UNDO_LABEL.zoomResize : UNDO_LABEL.zoomMove, apply, id, spans && setHeld);
  }

  function press(event: PointerEvent<HTMLElement>, slice: ZoomSlice, edge?: Edge): void {
    // Travel is measured from the pressed time, so the zoom doesn't jump to the pointer: gripped
    // at 12 s and dragged to 12.5 s, one that starts at 10 s goes to 10.5 s.
    const pressSec = timeAt(event.clientX);
    // Read during the event, because currentTarget is cleared after dispatch and focus runs later.
    const lane = event.currentTarget.parentElement;
    const change = beginChange(slice, edge);
    // So that Delete acts on this zoom next. The pressed part may be gone, if the zoom has left a cut.
    const focus = () =>
      lane?.querySelector<HTMLElement>(`[data-zoom="${CSS.escape(slice.zoom.id)}"]`)?.focus();
    beginPress(event, {
      onMove: ({ clientX }) => change.move(timeAt(clientX) - pressSec),
      onEnd: change.end,
      onCancel: change.cancel,
      // The slice's start is in the dock's time, which seek expects; with spans the zoom's own
      // start is in the source's.
      onClick: () => !edge && seek(slice.start),
      onFinish: focus,
    });
  }

  // A key press runs a whole change at once, so it gets the same bounds and undo label as a drag.
  function nudge(slice: ZoomSlice, deltaSec: number, edge?: Edge): void {
    const change = beginChange(slice, edge);
    change.move(deltaSec);
    change.end();
  }

  function onKeyDown(event: KeyboardEvent, slice: ZoomSlice): void {
    // The plain arrows stay with the playhead.
    const direction = event.altKey && arrowDirection(event.key);
    // With Alt an arrow moves the zoom by 0.1 s, with Shift as well by 1 s.
    if (direction) nudge(slice, direction * KEY_STEP_SEC * (event.shiftKey ? 10 : 1));
    else if (EXTRA_WINDOW_KEYS.includes(event.key)) pickZoomItem(target, slice.zoom.id, REMOVE_ZOOM);
    else return;
    // Reached only for a key that was handled; the rest bubble on untouched.
    event.preventDefault();
    event.stopPropagation();
  }

  function openMenu(event: MouseEvent, { zoom }: ZoomSlice): void {
    event.preventDefault();
    event.stopPropagation();
    openContextMenu(event, zoomMenuItems(zoom), (itemId) => pickZoomItem(target, zoom.id, itemId));
  }

  const bounds = target.bounds();
  return (
    <Lane name="Zoom" tone="zoom" action={<AddZoomButton {...props} zooms={shown} />}>
      {placeBlocks(slices, scale, window).map((placed) => {
        const { block: slice, left, width, showLabel } = placed;
        const label = zoomLabel(slice.zoom);
        // A handle belongs only to a slice that holds the zoom's real start or end; where a cut
        // splits the zoom, the side at the cut has none.
        const edges = [slice.holdsStart && 'start', slice.holdsEnd && 'end'].filter(
          (edge): edge is Edge => !!edge,
        );
        // The handles are siblings of the button, not children, so a press on one doesn't also
        // start a move of the block.
        return (
          <Fragment key={slice.key}>
            <button
              type="button"
              className={styles.block}
              style={blockStyle(placed)}
              title={label}
              aria-label={`Zoom ${label}`}
              aria-keyshortcuts="Alt+ArrowLeft Alt+ArrowRight Delete"
              data-space-plays
              data-zoom={slice.zoom.id}
              data-origin={slice.zoom.origin}
              data-ease={slice.zoom.ease}
              onPointerDown={(event) => press(event, slice)}
              onClick={({ detail }) => detail === 0 && seek(slice.start)}
              onKeyDown={(event) => onKeyDown(event, slice)}
              onContextMenu={(event) => openMenu(event, slice)}
            >
              {showLabel && label}
            </button>
            {/* On a narrower block the edges would leave nothing to move it by. */}
            {width >= 3 * EDGE_W &&
              edges.map((edge) => (
                <EdgeSlider
                  key={edge}
                  className={styles.edge}
                  style={{ left: edge === 'start' ? left : left + width - EDGE_W }}
                  aria-label={`Zoom ${edge}`}
                  sec={slice.zoom[edge]}
                  range={[bounds.start, bounds.end]}
                  stepSec={KEY_STEP_SEC}
                  onNudge={(deltaSec) => nudge(slice, deltaSec, edge)}
                  onPointerDown={(event) => press(event, slice, edge)}
                  onContextMenu={(event) => openMenu(event, slice)}
                />
              ))}
          </Fragment>
        );
      })}
    </Lane>
  );
}
