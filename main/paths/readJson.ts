import { readFileSync } from 'node:fs';
import { readOr } from '../../shared/general/readOr.ts';

/** Undefined for a file that is missing, unreadable or not JSON. */
export const readJson = (path: string): unknown =>
  readOr(() => JSON.parse(readFileSync(path, 'utf8')), undefined);
