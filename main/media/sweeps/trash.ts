import { randomBytes } from 'node:crypto';

const TRASH_NAME = /\.trash-[^/]+-[0-9a-f]{8}$/;

/** Scratch folders get this prefix before they are deleted, so that the next start can finish after a crash. */
export const trashPathFor = (path: string, runId: string): string =>
  `${path}.trash-${runId}-${randomBytes(4).toString('hex')}`;

export const isTrashName = (name: string): boolean => TRASH_NAME.test(name);
