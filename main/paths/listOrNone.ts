import { readdirSync } from 'node:fs';
import { readOr } from '../../shared/general/readOr.ts';

/** The names in a folder; none when it can't be listed. */
export const listOrNone = (folder: string): string[] => readOr(() => readdirSync(folder), []);
