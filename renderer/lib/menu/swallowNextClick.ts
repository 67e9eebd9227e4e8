/** How long after a press its click still counts as part of it. */
const SAME_GESTURE_MS = 400;

/** A press that closed something must not also click what lies under the pointer. */
export function swallowNextClick(pressedAt: number): void {
  const onClick = (event: MouseEvent) => {
    if (event.timeStamp - pressedAt > SAME_GESTURE_MS) return;
    event.stopPropagation();
    event.preventDefault();
  };
  window.addEventListener('click', onClick, { capture: true, once: true });
}
