/*
 * Wraps one item of the street stage so that it can be dragged and, once selected, resized by its
 * corners. Either press opens a stage gesture and hands its methods to the pointer helpers.
 * Position and scale are not kept here: they come in as props.
 */
import type { CSSProperties, PointerEvent, ReactNode } from 'react';
import { placedWrapperStyle } from '../../../../shared/looks/placement.ts';
import type { Position } from '../../../../shared/records/looks.ts';
import { beginDrag, beginResize } from '../../../lib/stage/overlayDrag.ts';
import { beginStageGesture, type DrawnSize } from '../../../store/street/stage/stageGesture.ts';
import { type StreetStageEl, useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { FullSizeLayer } from '../../stage/FullSizeLayer.tsx';
import styles from '../../stage/overlays/Overlay.module.css';
import { ResizeHandles } from '../../stage/overlays/Overlay.tsx';
import { useStageFrame } from '../../stage/stageFrame.ts';

/** Above every other layer, so that its corners can be reached. */
const SELECTED_LAYER = 7;

interface StreetOverlayProps {
  el: StreetStageEl;
  label: string;
  pos: Position;
  scale: number;
  /**
   * Gives the box's size for a scale; null until the caller has measured its content.
   */
  drawn: DrawnSize;
  layerStyle: CSSProperties;
  /** The box that the export draws too. */
  children: ReactNode;
}

/** The question's title or picture in its place, where it is moved and resized. */
export function StreetOverlay({ el, label, pos, scale, drawn, layerStyle, children }: StreetOverlayProps) {
  const selected = useStreetInterview((state) => state.selectedStageEl === el);
  const { setSnap } = useStageFrame();

  function drag(press: PointerEvent): void {
    // Only the main button drags, so a right-click leaves the item where it is.
    if (press.button !== 0) return;
    const gesture = beginStageGesture(el, drawn);
    beginDrag(
      press,
      (position, snap) => {
        gesture.move(position);
        setSnap(snap);
      },
      () => {
        // The snap lines belong to the shared stage frame and would stay on screen if the end of
        // the drag didn't clear them.
        setSnap(null);
        gesture.end();
      },
      pos,
    );
  }

  function resize(press: PointerEvent): void {
    if (press.button !== 0) return;
    // The handles lie inside the draggable box. Without this the press would bubble up to `drag`,
    // and the item would move and resize at once.
    press.stopPropagation();
    const gesture = beginStageGesture(el, drawn);
    // The scale goes in times 100: 1.2 is passed as 120.
    beginResize(press, scale * 100, gesture.scale, gesture.end);
  }

  return (
    <FullSizeLayer style={selected ? { ...layerStyle, zIndex: SELECTED_LAYER } : layerStyle}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset brings a layout of its own, which the export lacks. */}
      <div
        className={`overlay ${styles.overlay}`}
        style={placedWrapperStyle(pos)}
        role="group"
        aria-label={`${label} — drag to move, corners to resize`}
        data-overlay={`street-${el}`}
        data-selected={selected || undefined}
        onPointerDown={drag}
      >
        {children}
        {selected && <ResizeHandles onPress={resize} />}
      </div>
    </FullSizeLayer>
  );
}
