/** The primary button on a column's or the dock's edge. */
export interface EdgePress {
  pointerId: number;
  clientX: number;
  clientY: number;
}

interface EdgeDrag {
  axis: 'x' | 'y';
  /** Pixels from where the pointer was pressed. */
  onMove(travel: number): void;
  /** Called once; `travel` is null for a press that never moved. */
  onEnd(travel: number | null): void;
}

/** Follows a pressed pointer wherever it goes, until it is released. */
export function dragEdge(press: EdgePress, { axis, onMove, onEnd }: EdgeDrag): void {
  const at = (event: EdgePress) => (axis === 'x' ? event.clientX : event.clientY);
  let travel: number | null = null;

  const move = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId) return;
    const next = at(event) - at(press);
    if (travel === null && next === 0) return;
    travel = next;
    onMove(travel);
  };
  const end = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId) return;
    window.removeEventListener('pointermove', move);
    window.removeEventListener('pointerup', end);
    window.removeEventListener('pointercancel', end);
    onEnd(travel);
  };
  window.addEventListener('pointermove', move);
  window.addEventListener('pointerup', end);
  window.addEventListener('pointercancel', end);
}
