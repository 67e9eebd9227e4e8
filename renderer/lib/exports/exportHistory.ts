import { isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';

/** One exported file. */
export interface HistoryItem {
  id: string;
  path: string;
  /** Milliseconds since the epoch. */
  at: number;
}

export const KEY = 'lumvex.history';
const CAP = 50;

const isItem = (value: unknown): value is HistoryItem =>
  isRec(value) && isStr(value.id) && isStr(value.path) && isNum(value.at);

/** The stored list, newest first; unreadable entries are left out. */
export function load(): HistoryItem[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) || '[]');
    return Array.isArray(stored) ? stored.filter(isItem) : [];
  } catch {
    return [];
  }
}

let recorded = 0;

/** The new files on top; a file exported again moves there. */
export function withExports(
  items: readonly HistoryItem[],
  paths: readonly string[],
  now: number,
): readonly HistoryItem[] {
  const added = paths.filter(Boolean).map((path) => ({ id: `r-${now}-${++recorded}`, path, at: now }));
  if (added.length === 0) return items;
  const others = items.filter(({ path }) => !paths.includes(path));
  return [...added, ...others].slice(0, CAP);
}

/** How long ago, in the words of a list. */
export function relTime(at: number, now = Date.now()): string {
  const minutes = Math.floor(Math.max(0, now - at) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return 'just now';
  if (hours < 1) return `${minutes}m ago`;
  if (days < 1) return `${hours}h ago`;
  if (days < 7) return `${days}d ago`;
  return new Date(at).toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
}
