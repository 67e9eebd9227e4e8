import { resolve } from 'node:path';

const holds = new Map<string, number>();

/** Keeps the sweeps out of a work folder until the answer is called. */
export function holdMulticamWorkdir(folder: string): () => void {
  const path = resolve(folder);
  holds.set(path, (holds.get(path) ?? 0) + 1);
  let held = true;
  return () => {
    if (!held) return;
    held = false;
    const left = (holds.get(path) ?? 0) - 1;
    if (left > 0) holds.set(path, left);
    else holds.delete(path);
  };
}

export const isMulticamWorkdirHeld = (folder: string): boolean => holds.has(resolve(folder));
