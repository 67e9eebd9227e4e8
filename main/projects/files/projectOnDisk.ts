import { constants, type Stats } from 'node:fs';
import { open, readFile, realpath, rename, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isDiskFull } from '../../../shared/errors/diskFull.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import {
  PROJECT_FORMAT,
  PROJECT_MAX_BYTES,
  type ProjectFile,
  type ProjectOpenReason,
} from '../../../shared/records/projectFile.ts';
import { isMissing } from '../../paths/isMissing.ts';
import { removeLeftOvers } from '../../paths/removeLeftOvers.ts';
import { temporaryName, temporaryStem } from '../../paths/temporaryName.ts';
import { parseProjectFile } from '../format/checkProject.ts';
import { type FileStamp, keepOtherVersion, stampOf } from './otherVersion.ts';

const HEADER_BYTES = 4096;
const HEADER = new RegExp(`"format"\\s*:\\s*"${PROJECT_FORMAT}"`);

type DiskTrouble = 'gone' | 'disk-full' | 'not-writable' | 'io';
type Header = 'ok' | 'not-a-project' | DiskTrouble;

function troubleOf(error: unknown): DiskTrouble {
  const text = errorText(error);
  if (isMissing(error)) return 'gone';
  if (isDiskFull(text)) return 'disk-full';
  return /^(EACCES|EPERM|EROFS)/.test(text) ? 'not-writable' : 'io';
}

/** Whether a project still stands at the path: whatever else was put there is not ours to overwrite. */
export async function headerCheck(path: string): Promise<Header> {
  try {
    // Without waiting: a pipe under the file's name would else block every later save.
    const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
    try {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(HEADER_BYTES), 0, HEADER_BYTES, 0);
      return HEADER.test(buffer.toString('utf8', 0, bytesRead)) ? 'ok' : 'not-a-project';
    } finally {
      await file.close();
    }
  } catch (error) {
    return troubleOf(error);
  }
}

/** A file that is a link stays one: what it leads to is replaced. */
const targetOf = (path: string): Promise<string> => realpath(path).catch(() => path);

async function writeToDisk(path: string, text: string, mode: number | undefined): Promise<Stats> {
  const file = await open(path, 'wx', mode);
  try {
    await file.writeFile(text);
    // Without it a power cut can leave the project's name on an empty file.
    await file.sync();
    return await file.stat();
  } finally {
    await file.close();
  }
}

type Written =
  { ok: true; stamp: FileStamp; keptAside: string | null } | { ok: false; reason: Exclude<Header, 'ok'> };

/**
 * Replaces the file in one step. Where one is `known` to stand there, only a project is replaced, a deleted one is not
 * made anew, and another version is kept aside.
 */
export async function atomicWrite(path: string, text: string, known: FileStamp | null): Promise<Written> {
  const target = await targetOf(path);
  const temporary = temporaryName(target);
  try {
    const stats = await writeToDisk(temporary, text, (await stat(target).catch(() => null))?.mode);
    const header = known ? await headerCheck(target) : 'ok';
    if (header !== 'ok') return { ok: false, reason: header };
    // Not before there was room for the text: each further try would else leave another copy.
    const keptAside = known && (await keepOtherVersion(path, known));
    await rename(temporary, target);
    return { ok: true, stamp: stampOf(stats, text), keptAside };
  } catch (error) {
    return { ok: false, reason: troubleOf(error) };
  } finally {
    await rm(temporary, { force: true }).catch(() => {});
  }
}

/** Removes what hosts that were killed while they saved this project left beside it. */
export async function removeLeftOversOf(path: string): Promise<void> {
  const target = await targetOf(path);
  await removeLeftOvers(dirname(target), temporaryStem(target));
}

export async function readProject(
  path: string,
): Promise<{ ok: true; document: ProjectFile; stamp: FileStamp } | { ok: false; reason: ProjectOpenReason }> {
  let stats: Stats;
  let content: Buffer;
  try {
    stats = await stat(path);
    if (!stats.isFile()) return { ok: false, reason: 'unreadable' };
    if (stats.size > PROJECT_MAX_BYTES) return { ok: false, reason: 'too-large' };
    content = await readFile(path);
  } catch (error) {
    return { ok: false, reason: isMissing(error) ? 'not-found' : 'unreadable' };
  }
  try {
    const checked = parseProjectFile(JSON.parse(content.toString()));
    return checked.ok ? { ...checked, stamp: stampOf(stats, content) } : checked;
  } catch {
    return { ok: false, reason: 'malformed' };
  }
}
