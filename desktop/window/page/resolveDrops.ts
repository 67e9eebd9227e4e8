import type { PageHooks, Tell } from './tell.ts';

/**
 * Gives dropped files their paths: holds each drop until the host has told them, then lets the page see it.
 * Publishes `desktopPathForFile`.
 */
export function resolveDrops(tell: Tell): Pick<PageHooks, 'droppedFiles' | 'finishDrop'> {
  const paths = new WeakMap<File, string>();
  const held = new Map<number, { files: File[]; release: () => void }>();
  let lastId = 0;

  const hold = (event: DragEvent) => {
    const files = [...(event.dataTransfer?.files ?? [])];
    if (!event.isTrusted || files.length === 0 || !event.target) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const { target, clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event;
    const dataTransfer = new DataTransfer();
    for (const file of files) dataTransfer.items.add(file);
    const again = new DragEvent('drop', {
      ...{ clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey, dataTransfer },
      bubbles: true,
      cancelable: true,
      composed: true,
    });
    const id = ++lastId;
    const release = () => {
      // What it fell on may have gone by now: a video's stage shows one thing after another while it loads.
      const under = (target as Node).isConnected ? target : document.elementFromPoint(clientX, clientY);
      under?.dispatchEvent(again);
    };
    held.set(id, { files, release });
    tell({ kind: 'drop', id, count: files.length });
  };
  addEventListener('drop', hold, true);

  const pathForFile = (file: File) => paths.get(file) ?? '';
  Object.defineProperty(window, 'desktopPathForFile', { value: pathForFile });

  return {
    droppedFiles: (id) => held.get(id)?.files ?? [],
    finishDrop(id, found) {
      const drop = held.get(id);
      held.delete(id);
      drop?.files.forEach((file, index) => {
        paths.set(file, found[index] ?? '');
      });
      drop?.release();
    },
  };
}
