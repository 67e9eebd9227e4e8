/*
 * Runs the cache against a real temporary folder that is made before each test and removed after
 * it. `open` makes a new cache over the same folder, so whatever lived only in memory is gone and
 * the index is read from disk again. Its clock moves on by a millisecond at each reading, which
 * fixes the order of uses without any waiting. The last test needs only the folder, for the
 * fingerprint memo.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFingerprintMemo } from './fingerprintMemo.ts';
import {
  createPreviewCache,
  type PreviewCacheSettings,
  previewEntryName,
  requireSpeakerLabels,
} from './previewCache.ts';

let folder: string;
let time: number;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tessary-previews-'));
  time = 1_700_000_000_000;
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const warn = vi.fn();
/** A cache as the next run of the host opens it. */
const open = (settings: PreviewCacheSettings = {}) =>
  createPreviewCache(join(folder, 'cache'), { now: () => ++time, warn, ...settings });
const answer = (title: string, speaker?: number) => ({
  words: [{ word: 'Hi', start: 0, end: 1, ...(speaker !== undefined && { speaker }) }],
  title,
});
const files = () => readdirSync(join(folder, 'cache')).sort();
const fileOf = (key: string) => join(folder, 'cache', previewEntryName(key));

it('keeps an answer across runs, for its owner alone', async () => {
  expect(await open().put('a', { ...answer('A'), provider: 'whisper', extra: 1 } as never)).toBe(true);
  // The unknown field `extra` has been dropped, while `provider` has survived the way to disk and
  // back.
  expect(await open().get('a')).toEqual({ ...answer('A'), provider: 'whisper' });
  expect(JSON.parse(readFileSync(fileOf('a'), 'utf8'))).toMatchObject({ v: 1, key: 'a', title: 'A' });
  // The mask leaves out the file type bits that `mode` also carries.
  expect([statSync(fileOf('a')).mode & 0o777, statSync(join(folder, 'cache')).mode & 0o777]).toEqual([
    0o600, 0o700,
  ]);
});

it('keeps answers without words, or without the labels that were asked for, only while it runs', async () => {
  const cache = open();
  const labelled = requireSpeakerLabels(cache);
  await cache.put('silent', { words: [], title: '' });
  await labelled.put('bare', answer('bare'));
  await labelled.put('told', answer('told', 0));
  for (const key of ['silent', 'bare', 'told']) expect(await labelled.get(key)).not.toBeNull();
  expect(files()).toEqual([previewEntryName('told')]);
  // A new cache starts with an empty memory, and 'bare' never got a file.
  expect(await open().get('bare')).toBeNull();
});

it('never goes over its limits, and drops what was used longest ago', async () => {
  const cache = open({ maxEntries: 3 });
  for (const key of ['a', 'b', 'c']) await cache.put(key, answer(key));
  // Reading counts as a use, so 'b' is now the oldest and goes when 'd' makes four entries.
  await cache.get('a');
  await cache.put('d', answer('d'));
  expect(files()).toEqual(['a', 'c', 'd'].map(previewEntryName).sort());

  const bytes = statSync(fileOf('a')).size;
  const tight = open({ maxBytes: bytes * 2 });
  // Loading the index already applies the limits. The entries are equally long and only two fit,
  // so 'c' goes, being older than the last read of 'a'.
  expect(await tight.get('c')).toBeNull();
  expect(files()).toHaveLength(2);
  await tight.put('e', answer('e'));
  expect(files()).toEqual(['d', 'e'].map(previewEntryName).sort());
  // The title alone fills the whole limit, so the entry is refused before anything is written and
  // the others stay.
  expect(await tight.put('f', answer('x'.repeat(bytes * 2)))).toBe(false);
  expect(await tight.get('f')).toBeNull();
});

it('clears away what it can’t read, and nothing else', async () => {
  await open().put('a', answer('a'));
  await open().put('b', answer('b'));
  // The file of 'a' now holds well-formed JSON that names the key 'b', which must not be served
  // for 'a'.
  writeFileSync(fileOf('a'), readFileSync(fileOf('b')));
  const name = previewEntryName('x').replace('.v1.json', '');
  const minutesAgo = (file: string, minutes: number) => {
    writeFileSync(join(folder, 'cache', file), '{}');
    const at = time / 1000 - minutes * 60;
    // `utimesSync` takes seconds, while `time` is in milliseconds.
    utimesSync(join(folder, 'cache', file), at, at);
  };
  // At nine minutes the temporary file may still belong to a running write, and the other name
  // matches no pattern of the cache.
  const kept = [`${name}.v1.json.7-ab.tmp`, 'notes.json'];
  for (const file of [`${name}.json`, `${name}.v2.json`, ...kept]) minutesAgo(file, 9);
  minutesAgo(`${name}.json.7-cd.tmp`, 11);
  const cache = open();
  expect(await cache.get('a')).toBeNull();
  expect(warn).toHaveBeenCalledWith(`preview cache: dropped an unreadable entry (${previewEntryName('a')})`);
  expect(files()).toEqual([previewEntryName('b'), ...kept].sort());
});

it('hashes a file once, until it changes', async () => {
  const file = join(folder, 'take.mp4');
  writeFileSync(file, 'one');
  const hash = vi.fn(async () => 'hash');
  const fingerprint = createFingerprintMemo(hash);
  // The second call comes while the first is still under way, and both must share one hash.
  await Promise.all([fingerprint(file), fingerprint(file)]);
  await fingerprint(file);
  expect(hash).toHaveBeenCalledTimes(1);
  writeFileSync(file, 'other');
  await fingerprint(file);
  expect(hash).toHaveBeenCalledTimes(2);
  // `previewKeyFor` turns such a rejection into a null key.
  await expect(fingerprint(join(folder, 'gone'))).rejects.toThrow();
});
