import { existsSync, mkdirSync, renameSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ClipsProject } from '../../shared/records/clipsProject.ts';
import { isContentHash } from '../paths/guards.ts';
import { readJson } from '../paths/readJson.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import { migrateProject } from './migrateProject.ts';
import { moveAside, moveAsideIfDifferent } from './moveAside.ts';

const isStreetRecord = (value: unknown): boolean => {
  const { sources, timeline } = (value ?? {}) as { sources?: unknown; timeline?: unknown };
  return Array.isArray(sources) && Array.isArray(timeline);
};

const asClipsRecord = (stored: unknown): ClipsProject | null =>
  isStreetRecord(stored) ? null : migrateProject(stored);

/** The user's own edits; only a difference in these is worth a backup of the earlier record. */
function clipsAutosaveContent(record: ClipsProject): Partial<ClipsProject> {
  const { updatedAt: _, createdAt, proxyPath, framing, framingVersion, ...content } = record;
  return content;
}

const contentOf = (value: unknown): unknown => {
  const record = migrateProject(value);
  return record ? clipsAutosaveContent(record) : value;
};

/**
 * Whether each stored file is a record that this program read or wrote. Reading one back at every save would hold up
 * the host, and wouldn't tell that a read had failed when the page asked.
 */
const understood = new Map<string, boolean>();

/** The record of a recording; null when there is none that this program can read. */
export async function loadProject(folder: string, hash: unknown): Promise<ClipsProject | null> {
  if (!isContentHash(hash)) return null;
  const target = join(folder, `${hash}.json`);
  const record = await readFile(target, 'utf8')
    .then((text) => asClipsRecord(JSON.parse(text)))
    .catch(() => null);
  understood.set(target, record !== null);
  return record;
}

/** Street records once had the Clips record's name. */
function moveStreetProjectAside(folder: string, hash: string, target: string): void {
  const own = join(folder, `${hash}.street.json`);
  if (!understood.get(target) && isStreetRecord(readJson(target)) && !existsSync(own))
    renameSync(target, own);
}

/**
 * Writes the record whole. Works in one go: saves of one record overlap, and the last one asked for must be the last
 * one written.
 */
export function saveProject(folder: string, record: ClipsProject, { aside = false } = {}): void {
  const hash: unknown = record?.source?.hash;
  if (!isContentHash(hash)) throw new Error('invalid project hash');
  mkdirSync(folder, { recursive: true });
  const name = `${hash}.json`;
  const target = join(folder, name);
  moveStreetProjectAside(folder, hash, target);
  // A newer program's record, or one that couldn't be read, may hold hours of work.
  const isOurs = understood.get(target) ?? asClipsRecord(readJson(target)) !== null;
  if (!isOurs && existsSync(target)) moveAside(folder, name);
  else if (aside) moveAsideIfDifferent(folder, name, record, contentOf);
  writeFileAtomic(target, JSON.stringify(record));
  understood.set(target, true);
}
