import type { MenuEntry } from '../../bridge/records/host.ts';
import type { MenuItem } from '../../desktop/types.ts';

/** Lets the page draw a menu of the host's, and choose from it. The page learns labels only, never a project's path. */
export function createMenuForPage(currentItems: () => readonly MenuItem[]) {
  /** As the page was last shown them: the recent list may change while the menu is open. */
  let shown: MenuItem[] = [];

  const entriesOf = (items: readonly MenuItem[]): MenuEntry[] =>
    items.flatMap((item, index) => {
      const { type, label = '', enabled = true, accelerator, submenu } = item;
      if (type === 'separator') return [];
      const id = String(shown.push(item) - 1);
      const apart = items[index - 1]?.type === 'separator';
      return {
        id,
        label,
        enabled,
        apart,
        ...(accelerator && { accelerator }),
        ...(submenu && { submenu: entriesOf(submenu) }),
      };
    });

  return {
    read(): MenuEntry[] {
      shown = [];
      return entriesOf(currentItems());
    },
    choose: (id: unknown): void => shown.find((_, index) => String(index) === id)?.click?.(),
  };
}

export type MenuForPage = ReturnType<typeof createMenuForPage>;
