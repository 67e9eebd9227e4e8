type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'target' | 'currentTarget' | 'preventDefault' | 'stopPropagation'
>;

/** Makes any element act as a button, with the mouse and with keys. */
export const clickable = (action: () => void, label?: string) => ({
  role: 'button',
  tabIndex: 0,
  ...(label !== undefined && { 'aria-label': label }),
  onClick: action,
  onKeyDown(event: KeyPress) {
    // The keys of a control inside are its own.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Space would scroll the list, and the editor's own keys would act as well.
    event.preventDefault();
    event.stopPropagation();
    action();
  },
});
