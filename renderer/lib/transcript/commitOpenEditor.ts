/** Commits a word or a title that is being typed. Such a field commits when it loses the focus. */
export function commitOpenEditor(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.hasAttribute('data-commits-on-blur')) focused.blur();
}
