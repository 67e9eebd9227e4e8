import { create } from 'zustand';
import { type HistoryItem, KEY, load, withExports } from '../../lib/exports/exportHistory.ts';

interface HistoryState {
  /** Newest first. */
  items: readonly HistoryItem[];
  record(paths: readonly string[]): void;
  remove(id: string): void;
  clear(): void;
  /** Puts a cleared list back, behind what was exported since. */
  restore(items: readonly HistoryItem[]): void;
}

/** The videos that were exported, from one opening of the program to the next. */
export const useHistory = create<HistoryState>((set, get) => {
  const write = (items: readonly HistoryItem[]): void => {
    if (items === get().items) return;
    set({ items });
    try {
      localStorage.setItem(KEY, JSON.stringify(items));
    } catch {
      // Storage is full or turned off: the list holds until the page closes.
    }
  };
  return {
    items: load(),
    record: (paths) => write(withExports(get().items, paths, Date.now())),
    remove: (id) => write(get().items.filter((item) => item.id !== id)),
    clear: () => write([]),
    restore(items) {
      const since = get().items;
      write([...since, ...items.filter(({ path }) => !since.some((one) => one.path === path))]);
    },
  };
});
