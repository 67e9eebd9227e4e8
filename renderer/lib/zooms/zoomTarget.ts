import { sanitizeZooms } from '../../../shared/framing/sanitizeZooms.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { UNDO_LABEL, type UndoLabel } from '../undo/undoLabels.ts';
import { addZoomAt, addZoomRefusal } from './zoomList.ts';

type Zooms = readonly Zoom[];

/** Where the zooms of one clip live, whichever store owns it. */
export interface ZoomTarget {
  zooms(): Zooms;
  /** Without an undo step. */
  write(next: Zooms): void;
  /** As one undo step. */
  edit(next: Zooms, label: UndoLabel): void;
  /** Where zooms may lie, in source seconds. */
  bounds(): Span;
  /** Learns the source's picture size, without which a zoom can't be framed. Never fails. */
  ensureDims?(): Promise<unknown>;
}

const SAME_SPOT_SEC = 1e-6;

export function commitZooms(target: ZoomTarget, next: Zooms, label: UndoLabel): void {
  if (next !== target.zooms()) target.edit(sanitizeZooms(next), label);
}

let zoomCount = 0;
/** The time keeps it apart from the zooms of a project that was saved earlier. */
const newZoomId = (): string => `zoom-${Date.now().toString(36)}-${(zoomCount++).toString(36)}`;

export async function addZoom(target: ZoomTarget, sourceSec: number): Promise<void> {
  if (addZoomRefusal(target.zooms(), sourceSec, target.bounds())) return;
  await target.ensureDims?.();
  const next = addZoomAt(target.zooms(), sourceSec, target.bounds(), newZoomId);
  if (next) commitZooms(target, next, UNDO_LABEL.zoomAdd);
}

function sameSpot(a: Zooms, b: Zooms, id: string): boolean {
  const [one, other] = [a, b].map((zooms) => zooms.find((zoom) => zoom.id === id));
  return (
    !!one &&
    !!other &&
    Math.max(Math.abs(one.start - other.start), Math.abs(one.end - other.end)) < SAME_SPOT_SEC
  );
}

/**
 * A drag of one zoom that ends as one undo step. With `hold`, the list is only shown until the release; without it
 * every move is written, so that the stage follows.
 */
export function zoomDrag(
  target: ZoomTarget,
  label: UndoLabel,
  apply: (zooms: Zooms, pointerSec: number) => Zooms,
  id: string,
  hold?: (zooms: Zooms | null) => void,
) {
  const before = target.zooms();
  let shown = before;

  function cancel(): void {
    if (shown === before) return;
    if (hold) hold(null);
    else target.write(before);
  }

  return {
    move(pointerSec: number): void {
      const next = apply(before, pointerSec);
      if (sameSpot(next, shown, id)) return;
      shown = next;
      if (hold) hold(next);
      else target.write(next === before ? next : sanitizeZooms(next));
    },
    end(): void {
      // First back to how it was: that is what the undo step must remember.
      cancel();
      if (!sameSpot(shown, before, id)) commitZooms(target, shown, label);
    },
    cancel,
  };
}
