/**
 * Gives both presses of a double-click to what the first one hit. Many people double-click every button, and by the
 * second press it may have gone and another one lie there, or it has opened a dialog that a press beside it closes.
 */
export function installDoubleClickGuard(target: Window): void {
  let hit: Element | null = null;
  const onPress = (event: MouseEvent) => {
    const button = (event.target as Element).closest('button');
    if (event.detail > 1 && button !== hit) {
      event.stopPropagation();
      event.preventDefault();
    } else if (event.type === 'mousedown') hit = button;
  };
  target.addEventListener('mousedown', onPress, true);
  target.addEventListener('click', onPress, true);
}
