const TYPING_TAGS = new Set(['INPUT', 'TEXTAREA', 'SELECT']);
const SPACE_ACTIVATABLE = ['button', 'summary']
  .concat(['button', 'slider', 'tab', 'checkbox', 'switch', 'separator'].map((role) => `[role="${role}"]`))
  .join(',');
/** Inside these Space plays, whatever has the focus. */
const SPACE_PLAYS = '[data-space-plays]';

type Target = EventTarget | null;

export function isTypingTarget(target: Target): boolean {
  const element = target as Partial<HTMLElement> | null;
  return Boolean(element?.isContentEditable) || TYPING_TAGS.has(element?.tagName?.toUpperCase() ?? '');
}

export function isSpaceActivatable(target: Target): boolean {
  const element = target as Partial<Element> | null;
  if (!element?.closest || element.closest(SPACE_PLAYS)) return false;
  return element.closest(SPACE_ACTIVATABLE) !== null;
}

/** Whether the editor should ignore a key: it belongs to a text field or a control, or was already handled. */
export function shouldIgnoreKey(
  event: Pick<KeyboardEvent, 'defaultPrevented' | 'target' | 'key'>,
  focusFromKeyboard = true,
): boolean {
  if (event.defaultPrevented || isTypingTarget(event.target)) return true;
  return event.key === ' ' && focusFromKeyboard && isSpaceActivatable(event.target);
}
