/*
 * Builds the context menu of a zoom and carries out the picked item. An item's label is also its
 * id and its key in the style table, so a pick finds its change by that id; an id without an entry
 * there removes the zoom.
 */
import { ZOOM_SCALES } from '../../../shared/framing/sanitizeZooms.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import type { ContextMenuItem } from '../menu/menuItem.ts';
import { UNDO_LABEL } from '../undo/undoLabels.ts';
import { removeZoom, setZoomStyle } from './zoomList.ts';
import { EASE_NAME } from './zoomSlices.ts';
import { commitZooms, type ZoomTarget } from './zoomTarget.ts';

export const REMOVE_ZOOM = 'Remove';

/** By the label of their menu items. */
const STYLES: Readonly<Record<string, Partial<Pick<Zoom, 'ease' | 'scale'>>>> = {
  [EASE_NAME.snap]: { ease: 'snap' },
  [EASE_NAME.smooth]: { ease: 'smooth' },
  Subtle: { scale: ZOOM_SCALES.subtle },
  Medium: { scale: ZOOM_SCALES.medium },
  Strong: { scale: ZOOM_SCALES.strong },
};

/**
 * Each style sets either ease or scale, and the one left undefined never matches the zoom. A snap
 * zoom of medium scale thus has both "Snap" and "Medium" disabled.
 */
export const zoomMenuItems = (zoom: Zoom): ContextMenuItem[] => [
  ...Object.entries(STYLES).map(([label, { ease, scale }]) => ({
    id: label,
    label,
    ...((ease === zoom.ease || scale === zoom.scale) && { disabled: true, disabledReason: 'Current' }),
  })),
  { id: REMOVE_ZOOM, label: REMOVE_ZOOM, danger: true },
];

export function pickZoomItem(target: ZoomTarget, zoomId: string, itemId: string): void {
  const style = STYLES[itemId];
  // If the zoom is gone or already has the style, the same list comes back and no undo step is
  // made.
  if (style) commitZooms(target, setZoomStyle(target.zooms(), zoomId, style), UNDO_LABEL.zoomStyle);
  else commitZooms(target, removeZoom(target.zooms(), zoomId), UNDO_LABEL.zoomRemove);
}
