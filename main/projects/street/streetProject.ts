import { existsSync, mkdirSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { StreetProject } from '../../../shared/records/streetProject.ts';
import { isContentHash } from '../../paths/guards.ts';
import { readJson } from '../../paths/readJson.ts';
import { writeFileAtomic } from '../../paths/writeFileAtomic.ts';
import { moveAside, moveAsideIfDifferent } from '../moveAside.ts';
import { migrateStreetProject } from './migrateStreetProject.ts';

const readRecord = (path: string): Promise<StreetProject | null> =>
  readFile(path, 'utf8')
    .then((text) => migrateStreetProject(JSON.parse(text)))
    .catch(() => null);

/** The record of the set that begins with this interview; null when there is none that this program can read. */
export async function loadStreetProject(folder: string, hash: unknown): Promise<StreetProject | null> {
  if (!isContentHash(hash)) return null;
  // Street records once had the Clips record's name.
  return (await readRecord(join(folder, `${hash}.street.json`))) ?? readRecord(join(folder, `${hash}.json`));
}

/**
 * Writes the record whole and in one go, so the last save asked for is the last one written. With `aside`, a stored
 * file that holds anything else is kept under another name, also one that can't be read: it may hold hours of work.
 */
export function saveStreetProject(folder: string, record: StreetProject, { aside = false } = {}): void {
  const hash: unknown = record?.hash;
  if (!isContentHash(hash)) throw new Error('invalid street project hash');
  mkdirSync(folder, { recursive: true });
  const name = `${hash}.street.json`;
  const target = join(folder, name);
  if (aside && existsSync(target)) {
    if (readJson(target) === undefined) moveAside(folder, name);
    else moveAsideIfDifferent(folder, name, record, (value) => migrateStreetProject(value) ?? value);
  }
  writeFileAtomic(target, JSON.stringify(record));
}
