import { randomBytes } from 'node:crypto';

const TRASH_NAME = /\.trash-[^/]+-[0-9a-f]{8}$/;

/** Scratch is moved aside under such a name before it is deleted: what a crash leaves of it goes at the next start. */
export const trashPathFor = (path: string, runId: string): string =>
  `${path}.trash-${runId}-${randomBytes(4).toString('hex')}`;

export const isTrashName = (name: string): boolean => TRASH_NAME.test(name);
