/*
 * Draws one region of the layout as a box over the source picture and turns pointer and key input
 * into edits of that region. Positions are fractions of the picture, so the box is styled in
 * percent of its parent. During playback a frame loop moves the box without rendering React; when
 * paused it sits at the playhead prop. Drags open one undo gesture and then write on each move,
 * while each handled key press is an edit of its own.
 */
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';
import { regionRectAt } from '../../../shared/framing/rectAt.ts';
import type { LayoutRegion } from '../../../shared/records/framing.ts';
import { actionTime, movedBox, zoomedBox } from '../../lib/framing/boxEdits.ts';
import { createFrameLoop } from '../../lib/player/frameLoop.ts';
import { kickOnMediaEvents } from '../../lib/player/mediaEvents.ts';
import type { DragPoint } from '../../lib/pointer/pointerDrag.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { editRegion, type RegionPlace, writeRegion } from '../../store/framing/editLayout.ts';
import { useLayoutDoc } from '../../store/framing/useLayoutDoc.ts';
import { IconX } from '../controls/Icons.tsx';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import styles from './FramingBox.module.css';

const REMOVE = 'Stop showing this person, from here to the end of the clip';
const KEY_STEP = 0.01;
const KEY_MOVES: Readonly<Record<string, [number, number]>> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};
/**
 * Factors below 1 shrink the box, as dragging the corner towards the centre does. The two are
 * reciprocal, so a plus followed by a minus multiplies back to 1, unless a limit steps in.
 */
const KEY_ZOOMS: Readonly<Record<string, number>> = { '+': 0.95, '=': 0.95, '-': 1 / 0.95 };

interface FramingBoxProps {
  video: HTMLVideoElement;
  place: RegionPlace;
  region: LayoutRegion;
  label: string;
  color: string;
  playhead: number;
  /**
   * Gives the current time when called, for use where the playhead prop may be older than the
   * frame on screen.
   */
  getPlayhead(): number;
  /** Only the panes of a split can be removed. */
  onRemove: (() => void) | null;
}

/** The part of the source that one pane of the vertical video shows. Its parent covers exactly the picture. */
export function FramingBox({
  video,
  place,
  region,
  label,
  color,
  playhead,
  getPlayhead,
  onRemove,
}: FramingBoxProps) {
  const box = useRef<HTMLFieldSetElement>(null);
  const startDrag = usePointerDrag();

  // A layout effect places the box before the browser paints, so it doesn't flash at an unset
  // position.
  useLayoutEffect(() => {
    const draw = () => {
      const { x, y, w, h } = regionRectAt(region, video.paused ? playhead : getPlayhead());
      const [left, top, width, height] = [x, y, w, h].map((fraction) => `${fraction * 100}%`);
      if (box.current) Object.assign(box.current.style, { left, top, width, height });
    };
    const loop = createFrameLoop(draw, () => !video.paused);
    // The loop runs only while the video plays, so the play event has to wake it again after a
    // pause.
    const unlisten = kickOnMediaEvents([video], loop.kick, ['play']);
    draw();
    loop.kick();
    return () => {
      unlisten();
      loop.stop();
    };
  }, [video, region, playhead, getPlayhead]);

  /** Every move starts from the box as it was at the press. */
  function drag(press: PointerEvent, reshape: (t: number, point: DragPoint) => LayoutRegion): void {
    if (press.button !== 0) return;
    press.preventDefault();
    press.stopPropagation();
    // The time is taken once, before pausing, so the whole drag edits the same moment.
    const t = actionTime(getPlayhead());
    video.pause();
    startDrag(press, {
      onStart: () => useLayoutDoc.getState().beginGesture(place.layoutKey, UNDO_LABEL.framing),
      onMove: (point) => writeRegion(place, reshape(t, point)),
    });
  }

  function move(press: PointerEvent): void {
    // The parent covers the picture, so its size turns pixels into fractions: 50 px to the right
    // on a picture 500 px wide moves the box by 0.1.
    const picture = box.current!.parentElement!.getBoundingClientRect();
    drag(press, (t, { dx, dy }) => {
      const { x, y } = regionRectAt(region, t);
      return movedBox(region, t, x + dx / picture.width, y + dy / picture.height);
    });
  }

  function zoom(press: PointerEvent): void {
    const { left, top, width, height } = box.current!.getBoundingClientRect();
    const fromCentre = ({ clientX, clientY }: Pick<DragPoint, 'clientX' | 'clientY'>): number =>
      Math.hypot(clientX - left - width / 2, clientY - top - height / 2);
    // The zoom is the ratio of distances from the centre: pressed at 100 px and dragged to 80 px
    // gives 0.8. The fallback of 1 avoids dividing by zero for a press exactly on the centre.
    const atPress = fromCentre(press) || 1;
    drag(press, (t, point) => zoomedBox(region, t, fromCentre(point) / atPress));
  }

  function onKeyDown(event: KeyboardEvent): void {
    const [step, factor] = [KEY_MOVES[event.key], KEY_ZOOMS[event.key]];
    // Combinations with Ctrl or Cmd are left alone, so the browser's own page zoom keeps working.
    if ((!step && !factor) || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    const t = actionTime(getPlayhead());
    const { x, y } = regionRectAt(region, t);
    video.pause();
    editRegion(place, UNDO_LABEL.framing, (now) =>
      step ? movedBox(now, t, x + step[0], y + step[1]) : zoomedBox(now, t, factor!),
    );
  }

  return (
    <fieldset
      ref={box}
      className={styles.box}
      style={{ '--person': color } as CSSProperties}
      aria-label={`Framing: ${label}`}
      aria-description="Arrow keys move it; plus and minus zoom"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys move it
      tabIndex={0}
      onPointerDown={move}
      onKeyDown={onKeyDown}
    >
      <span className={styles.label} data-slot={region.slot}>
        {label}
      </span>
      <i className={styles.corner} title="Drag to zoom" onPointerDown={zoom} />
      {onRemove && (
        <button
          type="button"
          className={styles.remove}
          title={REMOVE}
          aria-label={REMOVE}
          onPointerDown={(press) => press.stopPropagation()}
          onClick={onRemove}
        >
          <IconX size={10} />
        </button>
      )}
    </fieldset>
  );
}
