/*
 * Exercises the keeping of Clips records, and of the metadata beside videos, on real files in one
 * temporary folder that is emptied before each test. Migration and framing stamps are checked on
 * plain objects; saving is checked by planting files, calling the store and listing what the
 * folder then holds. Emptying the folder doesn't reset the store, which remembers by path whether
 * it understood a file, so tests that save records take a fresh hash.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, describe, expect, it } from 'vitest';
import type { ClipsProject } from '../../shared/records/clipsProject.ts';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import { freeClipPath, metadataPathFor, ownsMetadataFile, writeClipMetadata } from './clipMetadata.ts';
import { loadProject, saveProject } from './clipsProject.ts';
import { dropStaleFraming, stampFramingVersion } from './framingVersion.ts';
import { migrateProject } from './migrateProject.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-records-'));
afterAll(() => rmSync(folder, { recursive: true }));
beforeEach(() => {
  for (const name of readdirSync(folder)) rmSync(join(folder, name), { recursive: true });
});
const write = (name: string, value: unknown) => {
  writeFileSync(join(folder, name), typeof value === 'string' ? value : JSON.stringify(value));
  return join(folder, name);
};
const read = (name: string) => JSON.parse(readFileSync(join(folder, name), 'utf8'));

/** Each test has a recording of its own. */
let recordings = 0;
/**
 * Counts up in hex, padded to 64 digits: the first call gives 63 zeros and a 1. A reused hash
 * would meet what the store remembered from an earlier test.
 */
const newHash = () => (++recordings).toString(16).padStart(64, '0');
const recordOf = (hash: string, patch: object = {}) =>
  frozen({
    version: 6,
    source: { hash, path: '/a.mp4', durationSec: 9 },
    highlights: [],
    ...patch,
  }) as never as ClipsProject;

const EMPTY = { hiddenWords: [], cutWords: [], cutGaps: [], autoCutWords: [], autoCutGaps: [] };
const FULL = { hiddenWords: ['h'], cutWords: ['c'], cutGaps: ['g'], autoCutWords: ['a'], autoCutGaps: ['b'] };

// Every row starts with all five lists filled and names what survives: version 5 loses the
// automatic cuts, version 4 also cutGaps, version 3 and below all five. The two oldest also gain
// an empty wordOverrides.
it.each<[number, object]>([
  [6, FULL],
  [5, { ...FULL, autoCutWords: [], autoCutGaps: [] }],
  [4, { ...FULL, cutGaps: [], autoCutWords: [], autoCutGaps: [] }],
  [3, EMPTY],
  [2, { ...EMPTY, wordOverrides: {} }],
  [1, { ...EMPTY, wordOverrides: {}, runSeq: 1, highlights: [] }],
])('brings a record of version %i up to date', (version, fields) => {
  expect(migrateProject(frozen({ version, ...FULL }))).toEqual({ version: 6, ...fields });
});

it('tells the edited clips of the first version, and knows no newer one', () => {
  // Only a bound that differs from its AI counterpart counts as an edit: the second ends at 3
  // against 2. The third has no aiStart to compare with, so it counts as untouched.
  const highlights = [
    { start: 1, end: 2, aiStart: 1, aiEnd: 2 },
    { start: 1, end: 3, aiStart: 1, aiEnd: 2 },
    { start: 1, end: 3, aiStart: null, aiEnd: 2 },
  ];
  const edited = migrateProject({ version: 1, highlights })!.highlights.map(({ userEdited }) => userEdited);
  expect(edited).toEqual([false, true, false]);
  for (const raw of [{ version: 7 }, { version: 0 }, { version: '6' }, {}, [], null]) {
    expect(migrateProject(raw)).toBeNull();
  }
});

it('keeps only readable spans of an automatic edit', () => {
  const of = (highlight: object) => migrateProject(recordOf('', { highlights: [highlight] }))!.highlights[0];
  const plain = frozen({ id: 'h1-1' });
  expect(of(plain)).toBe(plain);
  // A span from 5 to 5 is empty and one from -1 starts below zero, so both fields go entirely,
  // with no empty list left behind.
  expect(of({ id: 'a', autoTrim: { start: 5, end: 5 }, autoZoomsRemoved: [{ start: -1, end: 2 }] })).toEqual({
    id: 'a',
  });
  expect(
    of({ autoTrim: { start: 0, end: 5, by: 'x' }, autoZoomsRemoved: [{ start: 1, end: 2 }, null] }),
  ).toEqual({
    autoTrim: { start: 0, end: 5 },
    autoZoomsRemoved: [{ start: 1, end: 2 }],
  });
});

it('trusts framing of its own app version alone', () => {
  const framing = { 'h1-1': {} };
  const stamped = stampFramingVersion(recordOf('', { framing }), '1.0');
  expect(stamped.framingVersion).toBe('1.0');
  expect(dropStaleFraming(stamped, '1.0')).toBe(stamped);
  expect(dropStaleFraming(stamped, '1.1')).toEqual(recordOf(''));
  expect(stampFramingVersion(recordOf('', { framing: {}, framingVersion: '1.0' }), '1.0')).not.toHaveProperty(
    'framingVersion',
  );
});

describe('a saved record', () => {
  it('comes back, and a broken or foreign one counts as none', async () => {
    const hash = newHash();
    saveProject(folder, recordOf(hash, { runSeq: 2 }));
    expect(await loadProject(folder, hash)).toEqual(recordOf(hash, { runSeq: 2 }));
    write(`${hash}.json`, '{"version":6');
    // The first has a file that no longer parses, the second has no file, and the last two fail
    // the hash check before a path is built from them.
    for (const name of [hash, newHash(), '../x', null]) expect(await loadProject(folder, name)).toBeNull();
    for (const record of [recordOf('x'), {}, null]) {
      expect(() => saveProject(folder, record as ClipsProject)).toThrow('invalid project hash');
    }
  });

  it('moves an earlier one aside only when the user’s work differs', () => {
    const hash = newHash();
    const aside = { aside: true };
    saveProject(folder, recordOf(hash, { updatedAt: 'a', proxyPath: '/p', cutWords: [] }), aside);
    // Differs from the first save only in updatedAt, proxyPath and framing, which are left out of
    // the comparison, so no copy is made.
    saveProject(folder, recordOf(hash, { cutWords: [], updatedAt: 'b', framing: { x: {} } }), aside);
    expect(readdirSync(folder)).toEqual([`${hash}.json`]);
    saveProject(folder, recordOf(hash, { runSeq: 1 }), aside);
    saveProject(folder, recordOf(hash, { runSeq: 2 }), aside);
    // Without aside the record with runSeq 2 is overwritten uncopied, so the copies are runSeq 1
    // and the record before it, which had none.
    saveProject(folder, recordOf(hash, { runSeq: 3 }));
    const copies = readdirSync(folder).filter((name) => /^\w+\.aside-\d+(-1)?\.json$/.test(name));
    expect(copies.map((name) => read(name).runSeq).sort()).toEqual([1, undefined]);
    expect(read(`${hash}.json`).runSeq).toBe(3);
  });

  it.each([
    ['of a newer version', '{"version":7}', false],
    ['cut short', '{"version":6', false],
    ['unreadable when the page asked for it', '{"version":6}', true],
  ])('keeps one that was %s', async (_, text, isReadBefore) => {
    const hash = newHash();
    // Loading while no file exists notes the path as not understood. The save goes by that note
    // rather than judging the file afresh, so the record planted next is moved aside.
    if (isReadBefore) await loadProject(folder, hash);
    write(`${hash}.json`, text);
    // The first save moves the planted file aside and marks the path as understood, so the second
    // simply replaces runSeq 1 and one copy remains.
    for (const runSeq of [1, 2]) saveProject(folder, recordOf(hash, { runSeq }));
    const copies = readdirSync(folder).filter((name) => name !== `${hash}.json`);
    expect(copies.map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([text]);
    expect(read(`${hash}.json`).runSeq).toBe(2);
  });

  it('gives a Street record that had its name one of its own', async () => {
    const [hash, taken] = [newHash(), newHash()];
    const street = { sources: [], timeline: [] };
    for (const name of [hash, taken]) write(`${name}.json`, street);
    // With this name occupied, the Street record of the second hash can't be renamed to it; the
    // save moves that record aside as a foreign one instead.
    write(`${taken}.street.json`, { own: true });
    expect(await loadProject(folder, hash)).toBeNull();
    for (const name of [hash, taken]) saveProject(folder, recordOf(name));
    expect([read(`${hash}.street.json`), read(`${taken}.street.json`)]).toEqual([street, { own: true }]);
    expect(await loadProject(folder, hash)).toEqual(recordOf(hash));
  });
});

it.each([
  ['/a.b/clip.MOV', '/a.b/clip.json'],
  ['/a.b/clip', '/a.b/clip.json'],
  ['/a/.hidden', '/a/.hidden.json'],
  ['C:\\a.b\\clip', 'C:\\a.b\\clip.json'],
])('keeps the metadata of %s in %s', (video, path) => expect(metadataPathFor(video)).toBe(path));

it('writes metadata beside a video, and never over another’s file', () => {
  const video = write('clip.MOV', '');
  const own = { version: 1, sourceStartSec: 3 };
  expect(ownsMetadataFile(join(folder, 'clip.json'))).toBe(true);
  expect(writeClipMetadata(video, own)).toBe(join(folder, 'clip.json'));
  expect(readFileSync(join(folder, 'clip.json'), 'utf8')).toBe(
    '{\n  "version": 1,\n  "sourceStartSec": 3\n}',
  );
  expect(ownsMetadataFile(join(folder, 'clip.json'))).toBe(true);
  for (const other of [{ version: 2, sourceStartSec: 3 }, { version: 1 }, null, 'text'])
    expect(ownsMetadataFile(write('other.json', other))).toBe(false);
  for (const refused of [write('notes', ''), join(folder, 'gone.mp4'), folder]) {
    expect(writeClipMetadata(refused, own)).toBeNull();
  }
});

it('exports a clip over its own earlier video, and beside any other', () => {
  const clip = { version: 1, source: 'talk.mp4', sourceStartSec: 3, sourceEndSec: 9 };
  const first = write('talk-01.mp4', '');
  write('talk-01.json', clip);
  // A video without metadata can't be matched to a clip, so this name is taken and the next free
  // one is (3).
  write('talk-01 (2).mp4', '');
  expect(freeClipPath(first, clip)).toBe(first);
  expect(freeClipPath(first, { ...clip, sourceStartSec: 4 })).toBe(join(folder, 'talk-01 (3).mp4'));
  // Paths in the third argument count as taken, even where the metadata matches the clip.
  expect(freeClipPath(first, clip, [first])).toBe(join(folder, 'talk-01 (3).mp4'));
});
