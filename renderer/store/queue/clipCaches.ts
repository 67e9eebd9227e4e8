import { usePreview } from '../previews/usePreview.ts';
import { useReframe } from '../previews/useReframe.ts';

/** Longer than the toast that offers to undo a removal. */
const CACHE_GRACE_MS = 6500;

const pending = new Map<string, ReturnType<typeof setTimeout>>();

/** The clip is back: its previews stay. */
export function keepClipCaches(id: string): void {
  clearTimeout(pending.get(id));
  pending.delete(id);
}

/** Drops the caption and framing previews of clips that are gone. */
export function forgetClipCaches(ids: readonly string[]): void {
  for (const id of ids) keepClipCaches(id);
  usePreview.getState().clear(...ids);
  useReframe.getState().clear(...ids);
}

export function forgetClipCachesSoon(id: string): void {
  keepClipCaches(id);
  pending.set(
    id,
    setTimeout(() => forgetClipCaches([id]), CACHE_GRACE_MS),
  );
}
