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

/** What is finished stays a while for an undo; framing that still runs would keep the machine busy for nobody. */
export function forgetClipCachesSoon(id: string): void {
  const { byClip, clear } = useReframe.getState();
  if (byClip[id]?.status === 'loading') clear(id);
  keepClipCaches(id);
  pending.set(
    id,
    setTimeout(() => forgetClipCaches([id]), CACHE_GRACE_MS),
  );
}
