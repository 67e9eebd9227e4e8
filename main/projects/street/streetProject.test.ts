/*
 * Tests how street records are migrated, loaded and saved, with real files in a temporary folder.
 * The tests on files each make their own folder below one root, which is removed at the end. A
 * minimal valid record serves as the base: the cases patch it with old, broken or newer content
 * and compare what comes back with it.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { migrateStreetProject } from './migrateStreetProject.ts';
import { normaliseSpeakerEdits } from './normaliseSpeakerEdits.ts';
import { loadStreetProject, saveStreetProject } from './streetProject.ts';

const root = mkdtempSync(join(tmpdir(), 'tessary-street-'));
afterAll(() => rmSync(root, { recursive: true }));

/**
 * Sixty-four lower-case letters pass as a content hash, and the upper-case form doesn't, which the
 * handEdited case below relies on.
 */
const hash = 'a'.repeat(64);
const name = `${hash}.street.json`;
/**
 * Stands for speaker edits without content; the optional fields are absent, just as the normaliser
 * leaves them out.
 */
const nobody = { map: {}, forced: [], faces: {} };
const record = { version: 2, hash, people: [], sources: [{ hash, speakers: nobody }], timeline: [] };

it('brings the first version up to date, and mends or drops what is malformed', () => {
  // Silences the warning and records it, so that its exact text can be checked.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(migrateStreetProject({ version: 1, hash, sources: [{ hash }], timeline: [] })).toEqual(record);
  expect(
    migrateStreetProject({
      ...record,
      people: [{ id: 'p', name: ' ' }, { id: 'p', name: 'Anna', color: 2 }, { id: '' }],
      sources: [{ hash, provider: 'other', speakerHint: 2.5, heard: 'yes' }],
      whoTalks: 'both',
      scans: { [hash]: { broken: true } },
      handEdited: [hash.toUpperCase(), hash, hash],
    }),
  ).toEqual({ ...record, people: [{ id: 'p', name: 'Person', color: 0 }], handEdited: [hash] });
  // Only the upper-case hash counts as malformed; the repeated good one is removed without being
  // counted.
  expect(warn.mock.calls).toEqual([['street project: dropped 1 malformed handEdited entry']]);
  warn.mockRestore();
  // A newer version, a source that is no record and a timeline that is no list each refuse the
  // whole record.
  for (const patch of [{ version: 3 }, { sources: [null] }, { timeline: {} }])
    expect(migrateStreetProject({ ...record, ...patch })).toBeNull();
});

const click = { t: 1, x: 0.5, y: 0.5, w: 0.1, h: 0.1 };
/**
 * The gap between the two numbers shows that the next one follows the highest track, 1003, and not
 * the count of tracks.
 */
const added = [1000, 1003].map((track) => ({ track, clicks: [click] }));
const turn = { id: 't', start: 1, end: 2, person: null };

it.each([
  [
    { added, addedNext: 900 },
    { added, addedNext: 1004 },
  ],
  [
    { added, addedNext: 2000 },
    { added, addedNext: 2000 },
  ],
  [{ addedNext: 1500 }, { addedNext: 1500 }],
  [{ added: [{ track: 1000, clicks: [{ ...click, w: 0 }] }, ...added] }, { added, addedNext: 1004 }],
  [
    { forced: [{ ...turn, end: 1 }, { ...turn, person: undefined }, turn, { ...turn, end: 9 }] },
    { forced: [turn] },
  ],
])('reads the speaker edits %j', (stored, read) => {
  // Each case names only the fields that differ from the empty edits.
  expect(normaliseSpeakerEdits(stored)).toEqual({ ...nobody, ...read });
});

it('falls back on the older name when its own file is from a newer program', async () => {
  const folder = mkdtempSync(join(root, 'load-'));
  writeFileSync(join(folder, name), JSON.stringify({ ...record, version: 3 }));
  // The record's own file is unreadable to this version and the older name has no file yet, so
  // both attempts give null.
  expect(await loadStreetProject(folder, hash)).toBeNull();
  writeFileSync(join(folder, `${hash}.json`), JSON.stringify(record));
  expect(await loadStreetProject(folder, hash)).toEqual(record);
});

// The first case differs in its text but not in its content, because migration drops the unknown
// whoTalks value. The newer record can't be migrated, so it is compared as it stands and found
// different.
it.each([
  ['the same work', JSON.stringify({ ...record, whoTalks: 'both' }), false],
  ['other work', JSON.stringify({ ...record, whoTalks: 'manual' }), true],
  ["a newer program's record", JSON.stringify({ ...record, version: 3 }), true],
  ['a damaged file', '{"version":2,', true],
])('saving aside over %s', async (_, stored, isKept) => {
  const folder = mkdtempSync(join(root, 'save-'));
  writeFileSync(join(folder, name), stored);
  saveStreetProject(folder, record as never, { aside: true });
  expect(await loadStreetProject(folder, hash)).toEqual(record);
  const others = readdirSync(folder).filter((file) => file !== name);
  // The copy must hold the former text unchanged, even when it was not valid JSON.
  expect(others.map((file) => readFileSync(join(folder, file), 'utf8'))).toEqual(isKept ? [stored] : []);
});
