/*
 * Keeps preview answers in two places: a file for each key on disk, and a bounded map for answers
 * that must not outlive the process. A read tries the map first, then the index is loaded and the
 * file is read. A write validates the answer, chooses the place, and on disk puts the file down
 * before the index notes it and evicts. The index holds only sizes and times of use; the answers
 * themselves are in the files. `requireSpeakerLabels` wraps a cache and changes nothing but the
 * place that `put` chooses.
 */
import { randomBytes } from 'node:crypto';
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { BoundedMap } from '../../shared/general/boundedMap.ts';
import { isRec } from '../../shared/general/typeGuards.ts';
import { type PreviewAnswer, parsePreviewCaptions } from '../../shared/records/preview.ts';
import { createSerial } from '../lanes/serial.ts';
import { sha256 } from '../paths/sha256.ts';
import { FORMAT, type IndexLimits, loadPreviewIndex, type PreviewIndex } from './previewIndex.ts';

export const PREVIEW_CACHE_DIR = 'preview-cache';
const PREVIEW_CACHE_MAX_ENTRIES = 500;
const PREVIEW_CACHE_MAX_BYTES = 50 * 2 ** 20;
/** Answers that are kept until the host quits, because the next run may bring a better one. */
const EMPTY_ANSWERS_MAX = 200;

export interface PreviewCache {
  get(key: string): Promise<PreviewAnswer | null>;
  /** Answers whether it is now kept; with `sessionOnly` no longer than the host runs. */
  put(key: string, answer: PreviewAnswer, options?: { sessionOnly?: boolean }): Promise<boolean>;
}

export interface PreviewCacheSettings extends Partial<IndexLimits> {
  now?: () => number;
  warn?: (message: string) => void;
}

/**
 * Hashing gives a name of one shape whatever the key contains, and `ENTRY` in the index relies on
 * that shape.
 */
export const previewEntryName = (key: string): string => `${sha256(key)}.v${FORMAT}.json`;

function parseEntry(text: string, key: string): PreviewAnswer | null {
  try {
    const entry: unknown = JSON.parse(text);
    // The key is stored inside the entry too, so a file that ended up under the wrong name counts
    // as unreadable.
    return isRec(entry) && entry.v === FORMAT && entry.key === key ? parsePreviewCaptions(entry) : null;
  } catch {
    return null;
  }
}

/** Keeps heard words on disk, so that no stretch of a recording is paid for twice. Nothing of it ever fails. */
export function createPreviewCache(folder: string, settings: PreviewCacheSettings = {}): PreviewCache {
  const { maxEntries = PREVIEW_CACHE_MAX_ENTRIES, maxBytes = PREVIEW_CACHE_MAX_BYTES } = settings;
  const { now = Date.now, warn = () => {} } = settings;
  const memory = new BoundedMap<string, PreviewAnswer>(EMPTY_ANSWERS_MAX);
  const inTurn = createSerial();
  let loading: Promise<PreviewIndex> | null = null;

  const load = (): Promise<PreviewIndex> => {
    // The promise is shared, so calls that arrive during the first load get the same index and not
    // a second count of the folder.
    loading ??= loadPreviewIndex(folder, { maxEntries, maxBytes }, now).then(({ index, isWhole }) => {
      // After a failed listing the callers still get an index to work with, but the next call
      // lists the folder again.
      if (!isWhole) loading = null;
      return index;
    });
    return loading;
  };

  /** Moved into place whole: nobody ever reads half an entry. */
  const writeEntry = async (name: string, text: string): Promise<boolean> => {
    const file = join(folder, name);
    // It lies in the same folder, so the rename stays within one file system. Process id and
    // random bytes keep writers apart, and the name fits `TEMPORARY`, so a leftover is cleared at
    // a later load.
    const temporary = `${file}.${process.pid}-${randomBytes(6).toString('hex')}.tmp`;
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await writeFile(temporary, text, { mode: 0o600 });
      await rename(temporary, file);
      return true;
    } catch {
      await rm(temporary, { force: true }).catch(() => {});
      return false;
    }
  };

  return {
    async get(key) {
      const held = memory.get(key);
      // A copy, so that a caller who changes the answer doesn't change what is held.
      if (held) return structuredClone(held);
      const index = await load();
      const name = previewEntryName(key);
      let text: string;
      try {
        text = await readFile(join(folder, name), 'utf8');
      } catch (error) {
        // After any other error the file may still be there and take up room, so it stays counted.
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') index.forget(name);
        return null;
      }
      const answer = parseEntry(text, key);
      if (answer) {
        // An eviction may have dropped the name during the read; noting it again would count a
        // file that is gone.
        if (index.has(name)) await index.used(name, Buffer.byteLength(text));
        return answer;
      }
      warn(`preview cache: dropped an unreadable entry (${name})`);
      index.forget(name);
      await rm(join(folder, name), { force: true }).catch(() => {});
      return null;
    },

    async put(key, given, { sessionOnly = false } = {}) {
      const answer = parsePreviewCaptions(given);
      if (!answer) return false;
      if (sessionOnly || answer.words.length === 0) {
        memory.set(key, answer);
        return true;
      }
      const text = JSON.stringify({ v: FORMAT, key, ...answer });
      const bytes = Buffer.byteLength(text);
      // `evict` spares the entry just written, so one that is larger than the whole limit has to
      // be turned away here.
      if (bytes > maxBytes) return false;
      const index = await load();
      const name = previewEntryName(key);
      return inTurn(name, async () => {
        if (!(await writeEntry(name, text))) return false;
        // The use is noted first, so that `evict` counts the new bytes.
        await index.used(name, bytes);
        await index.evict(name);
        return true;
      });
    },
  };
}

/** For requests that want speaker labels: an answer without any is not kept beyond this run. */
export const requireSpeakerLabels = (cache: PreviewCache): PreviewCache => ({
  get: cache.get,
  put(key, answer, options) {
    const words = parsePreviewCaptions(answer)?.words ?? [];
    // `every` is true for an empty list, hence the check of the length. A single word with a
    // speaker, even speaker 0, is enough for the disk.
    const lacksLabels = words.length > 0 && words.every(({ speaker }) => speaker === undefined);
    return cache.put(key, answer, lacksLabels ? { sessionOnly: true } : options);
  },
});
