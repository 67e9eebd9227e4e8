import { OVERLAY_BOX, STAGE } from './overlayDrag.ts';

/** The parts of the shell in which a press deselects the overlay. The right column is not one: it edits it. */
const CLICK_AWAY = `${STAGE}, [data-area="left"], [data-area="centre"], [data-area="dock"]`;

export const isStageClickAway = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  !target.closest(`${OVERLAY_BOX}, dialog`) &&
  target.closest(CLICK_AWAY) !== null;

export const isEditedText = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && target.isContentEditable;

export const editingText = (): boolean => isEditedText(document.activeElement);

/** Makes the element editable, focuses it and selects all its text. */
export function beginInlineEdit(element: HTMLElement): void {
  element.contentEditable = 'plaintext-only';
  element.focus({ preventScroll: true });
  getSelection()?.selectAllChildren(element);
}

/** Gives the focus back to the box around the element, so that Backspace and Delete act on the box again. */
export const focusOwningOverlay = (element: Element): void =>
  element.closest<HTMLElement>(OVERLAY_BOX)?.focus({ preventScroll: true });

export const focusInspector = (): void =>
  document.querySelector<HTMLElement>('[data-inspector] :is(button, input, textarea)')?.focus();

/** For a panel control's `onMouseDown`: the selected overlay keeps the keyboard focus. */
export function keepOverlayFocus(press: Pick<Event, 'preventDefault'>): void {
  if (document.activeElement?.matches(`${OVERLAY_BOX}[data-selected]`)) press.preventDefault();
}

export const clickOpensPanel = (click: { gestured: boolean; clicks: number; inText: boolean }): boolean =>
  !click.gestured && !click.inText && click.clicks === 1;

type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'metaKey' | 'ctrlKey' | 'altKey' | 'defaultPrevented' | 'target' | 'currentTarget'
>;

/** Tab alone can't reach a box's inspector: on its way it selects the boxes that follow. So Enter leads there. */
export function overlayKeyAction(press: KeyPress): 'remove' | 'inspect' | null {
  const isPlain = !press.metaKey && !press.ctrlKey && !press.altKey && !press.defaultPrevented;
  const isOnBox = press.target === press.currentTarget;
  if (!isPlain || !isOnBox) return null;
  if (press.key === 'Enter') return 'inspect';
  return press.key === 'Backspace' || press.key === 'Delete' ? 'remove' : null;
}

export const GHOST_TEXT = { title: 'Title', wm: '@yourhandle' } as const;

/** A blank text shows its placeholder, as a ghost that is never exported. */
export const stageText = (text: string | undefined, placeholder: string, editing: boolean) =>
  editing || text?.trim() ? { text: text ?? '', ghost: false } : { text: placeholder, ghost: true };
