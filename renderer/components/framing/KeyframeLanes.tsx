/*
 * Shows the framing pins of the segment under the playhead, one lane for each region. A region
 * that follows a face shows whom it follows and a button to take over by hand; the others show
 * their keyframes as pins. Pressing a pin seeks to it and selects it before a drag can start. Pins
 * are known by region and keyframe index, so edits that reorder or remove keyframes must also
 * update the selection.
 */
import type { CSSProperties, MouseEvent, PointerEvent } from 'react';
import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import type { LayoutRegion } from '../../../shared/records/framing.ts';
import { retimeKeyframe, takeManualControl } from '../../lib/framing/keyframes.ts';
import { segmentIndexAt } from '../../lib/framing/segments.ts';
import { paneLabel, speakerColor, speakerLabel } from '../../lib/framing/speakerColors.ts';
import { shortcutLabel } from '../../lib/keys/shortcutLabels.ts';
import { openContextMenu } from '../../lib/menu/openContextMenu.ts';
import { timeToPx } from '../../lib/timeline/viewWindow.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { editRegion, removeKeyframeAt, writeRegion } from '../../store/framing/editLayout.ts';
import { useLayoutDoc } from '../../store/framing/useLayoutDoc.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import { useDock } from '../timeline/dockContext.ts';
import styles from './FramingLanes.module.css';
import { type Pin, usePinSelection } from './usePinSelection.ts';

/** Below this zoom pins would lie on top of each other. */
export const KEYFRAME_LANE_MIN_PXPERSEC = 10;
/**
 * Tolerance for rounding, so a pin lying exactly on a segment's edge isn't hidden.
 */
const SLACK_SEC = 1e-6;

/** One row of the dock for each box of the segment under the playhead: its pins, or whom it follows. */
export function KeyframeLanes({ layoutKey, playhead }: { layoutKey: string; playhead: number }) {
  const doc = useLayoutDoc(({ byClip }) => byClip[layoutKey]?.doc);
  const { scale, seek, timeAt } = useDock();
  const segmentIndex = doc ? segmentIndexAt(doc, playhead) : -1;
  const [selected, select] = usePinSelection(layoutKey, segmentIndex);
  const startDrag = usePointerDrag();
  const segment = doc?.segments[segmentIndex];
  // This return has to stay below the hooks, which must run in the same order on each render.
  if (!doc || !segment) return null;

  // Pointer presses come here through dragPin. A click with a detail of 0 comes from the keyboard,
  // which has no press before it, so the pin's click handler calls this directly.
  const pick = (pin: Pin, t: number) => {
    seek(t);
    select(pin);
  };

  const dragPin = (press: PointerEvent<HTMLElement>, region: LayoutRegion, pin: Pin) => {
    // Ctrl with a click opens the context menu on a Mac, so it mustn't start a drag.
    if (press.button !== 0 || press.ctrlKey) return;
    press.preventDefault();
    press.stopPropagation();
    // Else Delete would go to the clip that had the focus.
    press.currentTarget.focus();
    const { regionIndex, keyframeIndex } = pin;
    pick(pin, region.keyframes[keyframeIndex]!.t);
    startDrag(press, {
      onStart: () => useLayoutDoc.getState().beginGesture(layoutKey, UNDO_LABEL.framingPinMove),
      onMove({ clientX }) {
        // Each move starts from the region as it was at the press, not from the last result, so
        // steps don't add up. The segment's start and end are passed along as the bounds.
        const next = retimeKeyframe(region, keyframeIndex, timeAt(clientX), segment.start, segment.end);
        writeRegion({ layoutKey, segmentIndex, regionIndex }, next);
        // It may have passed a neighbour.
        const moved = next.keyframes.findIndex((keyframe) => !region.keyframes.includes(keyframe));
        // The moved pin is the keyframe object that the region didn't hold at the press. With pins
        // at 1, 2 and 3 s, dragging the first to 2.5 s puts it at index 1, and the selection goes
        // with it. If no object is new, the index stays.
        select({ regionIndex, keyframeIndex: moved < 0 ? keyframeIndex : moved });
      },
    });
  };

  const openMenu = (event: MouseEvent, region: LayoutRegion, pin: Pin) => {
    event.preventDefault();
    const item = {
      id: 'delete',
      label: 'Delete keyframe',
      hint: shortcutLabel('delete'),
      disabled: region.keyframes.length <= 1,
      disabledReason: 'A region keeps at least one keyframe',
    };
    const remove = () => {
      removeKeyframeAt(layoutKey, segmentIndex, pin.regionIndex, pin.keyframeIndex);
      // The remaining keyframes shift down after a removal, so the old index could mean another
      // pin.
      select(null);
    };
    // The pin is selected only if the menu did open.
    if (openContextMenu(event, [item], remove)) select(pin);
  };

  const pinsOf = (region: LayoutRegion, regionIndex: number) =>
    region.keyframes.map(({ t }, keyframeIndex) => {
      // Returning null instead of filtering first keeps keyframeIndex equal to the position in
      // region.keyframes, which the edits rely on.
      if (t < segment.start - SLACK_SEC || t > segment.end + SLACK_SEC) return null;
      const pin = { regionIndex, keyframeIndex };
      return (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: a pin has no name, and its time changes while it is dragged
          key={keyframeIndex}
          type="button"
          className={styles.pin}
          style={{ left: timeToPx(t, scale) }}
          title={`${t.toFixed(2)}s — drag to retime, Delete to remove`}
          aria-label={`Framing pin at ${t.toFixed(2)}s`}
          aria-pressed={selected?.regionIndex === regionIndex && selected.keyframeIndex === keyframeIndex}
          onPointerDown={(press) => dragPin(press, region, pin)}
          onClick={({ detail }) => detail === 0 && pick(pin, t)}
          onContextMenu={(event) => openMenu(event, region, pin)}
        />
      );
    });

  return segment.regions.map((region, regionIndex) => {
    const label = paneLabel(segment, region) ?? speakerLabel(doc, region.track);
    // Uses the playhead of this render as the time at which manual control begins, and works on
    // the region as the store holds it at the click.
    const placeByHand = () =>
      editRegion({ layoutKey, segmentIndex, regionIndex }, UNDO_LABEL.framingManual, (now) =>
        takeManualControl(now, playhead),
      );
    return (
      <div
        key={region.slot}
        className={styles.lane}
        data-lane="pins"
        style={{ '--person': speakerColor(doc, region.track) } as CSSProperties}
      >
        {isAuto(region) ? (
          <span className={styles.following}>
            Following {label}
            <button
              type="button"
              title="Stop following this person automatically and place the framing yourself"
              onPointerDown={(press) => press.stopPropagation()}
              onClick={placeByHand}
            >
              Place by hand
            </button>
          </span>
        ) : (
          <>
            <span className={styles.name}>{label}</span>
            {pinsOf(region, regionIndex)}
          </>
        )}
      </div>
    );
  });
}

export const PinsOutOfSight = () => (
  <p className={styles.lane} data-lane="note">
    <span className={styles.name}>Zoom in to see the framing pins</span>
  </p>
);
