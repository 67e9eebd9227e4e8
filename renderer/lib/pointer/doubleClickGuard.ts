/** Presses further apart are meant one by one: somebody removes row after row at the same place. */
const DOUBLE_CLICK_MS = 300;

/**
 * Gives both presses of a double-click to what the first one hit. Many people double-click every button, and by the
 * second press it may have gone and another one lie there, or it has opened a dialog that a press beside it closes.
 */
export function installDoubleClickGuard(target: Window): void {
  let hit: Element | null = null;
  let pressedAt = 0;
  let isDouble = false;
  const onPress = (event: MouseEvent) => {
    const button = (event.target as Element).closest('button');
    if (event.type === 'mousedown') {
      isDouble = event.detail > 1 && event.timeStamp - pressedAt < DOUBLE_CLICK_MS;
      pressedAt = event.timeStamp;
      if (!isDouble) hit = button;
    }
    // A click from the keyboard counts none.
    if (isDouble && event.detail > 1 && button !== hit) {
      event.stopPropagation();
      event.preventDefault();
    }
  };
  target.addEventListener('mousedown', onPress, true);
  target.addEventListener('click', onPress, true);
}
