/*
 * Runs the sweeps on real files in a temporary folder that is made anew before each test. Files
 * get a chosen size and age, since the sweeps decide by these; the tests then compare the bytes
 * freed and the names still on disk. Caps that a test doesn't set are far too large to matter, so
 * that one cache can be tested at a time. The tests at the end cover shared holds on a work folder
 * and records whose proxies are gone.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, describe, expect, it } from 'vitest';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { dropMissingMulticamProxies, dropMissingProxy } from './missingProxies.ts';
import { sweepStartupCaches } from './sweepStartupCaches.ts';
import { sweepTimelineCache } from './sweepTimelineCache.ts';
import { isTrashName, trashPathFor } from './trash.ts';
import { holdMulticamWorkdir, isMulticamWorkdirHeld } from './workdirHolds.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-sweeps-'));
afterAll(() => rmSync(folder, { recursive: true }));
const at = (name: string) => join(folder, name);
const user = at('user');
const volumes = at('Volumes');
beforeEach(() => {
  rmSync(folder, { recursive: true });
  mkdirSync(user, { recursive: true });
});

/** A file of so many bytes, so many minutes old. */
function file(name: string, size: number, minutesOld: number, text = 'x'.repeat(size)): string {
  mkdirSync(dirname(at(name)), { recursive: true });
  writeFileSync(at(name), text);
  // `utimesSync` takes seconds, not milliseconds.
  const then = Date.now() / 1000 - minutesOld * 60;
  utimesSync(at(name), then, then);
  return at(name);
}
/**
 * Keeps the order of the names given, so the expected lists must follow it.
 */
const left = (names: readonly string[]) => names.filter((name) => existsSync(at(name)));
const NO_CAPS = { proxies: 1e9, multicam: 1e9, restyle: 1e9 };
const sweep = (caps: Partial<typeof NO_CAPS>) => sweepStartupCaches(user, volumes, { ...NO_CAPS, ...caps });

describe('the timeline sweep', () => {
  it('deletes the oldest until the rest fits, and partial files that nobody finishes', () => {
    const names = ['waveforms/b.f32', 'sprites/a.jpg', 'onsets/c.f32', 'sprites/d.jpg.part'].map(
      (name) => `user/timeline/${name}`,
    );
    const [b, a, c, part] = names as [string, string, string, string];
    file(b, 40, 30);
    file(a, 40, 30);
    file(c, 40, 20);
    file(part, 40, 5);
    const orphan = file('user/timeline/sprites/e.jpg.part', 7, 11);
    // The four files of 40 bytes fill the cap of 160 exactly, so just the orphan's 7 bytes go. It
    // is 11 minutes old, past the limit of ten; the other partial file is 5.
    expect(sweepTimelineCache(user, 160)).toBe(7);
    expect([existsSync(orphan), left(names)]).toEqual([false, names]);
    // Makes these two the oldest, with equal times. The total falls from 160 to 120, still over
    // 100, and then to 80, so both have to go.
    utimesSync(at(b), 1000, 1000);
    utimesSync(at(a), 1000, 1000);
    expect(sweepTimelineCache(user, 100)).toBe(80);
    expect(left(names)).toEqual([c, part]);
  });
});

describe('the start-up sweep', () => {
  it('keeps the proxies of the three recordings worked on last, wherever they lie', async () => {
    const proxies = 'clips-projects/proxies';
    const own = ['new', 'old', 'pinned'].map((name) => `user/${proxies}/${name}.mp4`);
    const away = `Volumes/Footage/.lumvex-cache/${proxies}/away.mp4`;
    [1, 60, 90].forEach((age, index) => {
      file(own[index]!, 100, age);
    });
    file(away, 100, 30);
    // The age is the index, so the record naming the second proxy is the fourth newest and pins
    // nothing. The two records without a proxy still take up places.
    [own[2], null, null, own[1]].forEach((name, age) => {
      const proxyPath = name && at(name);
      file(`user/clips-projects/${age}.json`, 0, age, JSON.stringify({ proxyPath }));
    });
    // Without the pinned file 300 bytes count. The one 60 minutes old goes, then the one on the
    // volume at 30 minutes, which leaves 100 under the cap of 150.
    expect(await sweep({ proxies: 150 })).toBe(200);
    expect(left([...own, away])).toEqual([own[0], own[2]]);
  });

  it('removes what a killed host had half written, not what a living one writes', async () => {
    // The process id in the name tells the two apart: the first belongs to no running process, the
    // second to this one.
    const [dead, alive] = [999999999, process.pid].map((pid) => `a.json.${pid}.0123abcd.tmp`);
    const records = [dead, alive, 'a.json', 'notes.tmp'].map((name) => `user/clips-projects/${name}`);
    for (const name of [...records, `user/${dead}`]) file(name, 1, 1);
    await sweep({});
    // The leftover directly in the user-data folder has to be gone too, so it is missing from the
    // expected names.
    expect(left([...records, `user/${dead}`])).toEqual(records.slice(1));
  });

  it.each([
    ['user/timeline', 'sprites/a.jpg'],
    ['user/timeline/sprites', 'a.jpg'],
    ['user/restyle', 'a.mp4'],
    ['user/clips-projects', 'proxies/a.mp4'],
    ['user/clips-projects/proxies', 'a.mp4'],
    ['user/multicam', 'work/a.mp4'],
    ['user/multicam/work', 'job.json'],
    ['user/multicam/done/master_parts', 'a.mp4'],
    ['user/multicam/done/master_chunks/0', 'a.mp4'],
    ['user/multicam/done/scratch.trash-run-1-0123abcd', 'a.mp4'],
    ['Volumes/Disk', '.lumvex-cache/multicam/work/a.mp4'],
    ['Volumes/Disk/.lumvex-cache', 'clips-projects/proxies/a.mp4'],
    ['Volumes/Disk/.lumvex-cache/multicam', 'work/a.mp4'],
  ])('never touches what lies behind a link at %s', async (link, name) => {
    // Old enough, with caps of 0 below, to be deleted at once if a sweep followed the link to it.
    const own = file(`films/${name}`, 100, 9999);
    // The master protects the folder, so the sweep goes through its scratch folders instead of
    // removing it whole.
    if (link.includes('/done/')) file('user/multicam/done/master.mp4', 1, 9999);
    mkdirSync(dirname(at(link)), { recursive: true });
    symlinkSync(at('films'), at(link));
    const freed = sweepTimelineCache(user, 0) + (await sweep({ proxies: 0, multicam: 0, restyle: 0 }));
    expect([freed, existsSync(own)]).toEqual([0, true]);
  });

  const rig = 'user/multicam';

  it('deletes work folders oldest first, and never the user’s work or what is held', async () => {
    const names = ['old/a.mp4', 'new/a.mp4', 'held/a.mp4', 'done/master.mp4', 'done/chunk_1.mp3'].map(
      (name) => `${rig}/${name}`,
    );
    const [old, fresh, held, master, chunk] = names as [string, string, string, string, string];
    for (const [name, age] of [
      [old, 90],
      [fresh, 10],
      [held, 99],
      [master, 99],
      [chunk, 99],
    ] as const) {
      file(name, 100, age);
    }
    // With no files below it, its newest time is 0: it counts as the oldest and goes first, though
    // it frees no bytes.
    mkdirSync(at(`${rig}/empty`));
    const release = holdMulticamWorkdir(at(`${rig}/held`));
    // The held folder and the master alone fill the cap, so that the chunk has no room left.
    expect(await sweep({ multicam: 150 })).toBe(200);
    expect(left(names)).toEqual([fresh, held, master]);
    expect(existsSync(at(`${rig}/empty`))).toBe(false);
    release();
    // The released folder now counts with the fresh one, 200 bytes against 100, and goes as the
    // older of the two.
    await sweep({ multicam: 100 });
    expect(left(names)).toEqual([fresh, master]);
  });

  it('leaves room for the camera proxies of the newest episode', async () => {
    const names = ['new/cam0.proxy.mp4', 'new/cam1.proxy.mp4', 'old/cam0.proxy.mp4'].map(
      (name) => `${rig}/${name}`,
    );
    for (const name of names) file(name, 100, 30);
    file(`${rig}/new/multicam.analysis.json`, 10, 5);
    file(`${rig}/old/multicam.analysis.json`, 10, 60);
    // The newest episode's two proxies raise the cap to 600. The folders hold 320 bytes in all, so
    // the old proxy stays.
    await sweep({ multicam: 100 });
    expect(left(names)).toEqual(names);
    // Now 570 bytes are pinned, which leaves 30 of the 600: too little for the old episode's proxy
    // of 100.
    file(`${rig}/new/master.mp4`, 350, 5);
    await sweep({ multicam: 100 });
    expect(left(names)).toEqual(names.slice(0, 2));
  });

  it('clears up after interrupted passes once their folder is quiet', async () => {
    const trash = `${trashPathFor(`${rig}/a/master_chunks`, 'run-7')}/x.mp4`;
    const [quiet, busy] = [`${rig}/a/job.json`, `${rig}/b/job.json`];
    file(trash, 10, 0);
    for (const name of [quiet, busy, `${rig}/a/notes.txt`]) file(name, 10, 120);
    // Five minutes old, it keeps its folder from being quiet, so the job file beside it stays
    // although that is two hours old.
    file(`${rig}/b/a.mp4`, 10, 5);
    const release = holdMulticamWorkdir(at(`${rig}/a`));
    expect(await sweep({})).toBe(0);
    release();
    // Ten bytes are the trash, which needs no minimum age, and ten the quiet job file. The notes
    // are just as old but don't have a stray's name.
    expect(await sweep({})).toBe(20);
    expect(left([trash, quiet, busy, `${rig}/a/notes.txt`])).toEqual([busy, `${rig}/a/notes.txt`]);
    expect(isTrashName('master.trash-run-7-0123456G')).toBe(false);
  });
});

it('holds a folder until everybody has let go of it', () => {
  // Both spellings lead to the same folder, so there are two holds on it. Calling `first` twice
  // gives back one hold, not two.
  const [first, second] = [holdMulticamWorkdir('/w/a'), holdMulticamWorkdir('/w/b/../a')];
  first();
  first();
  expect(isMulticamWorkdirHeld('/w/a')).toBe(true);
  second();
  expect(isMulticamWorkdirHeld('/w/a')).toBe(false);
});

it('forgets proxies that a sweep removed, and changes nothing else', async () => {
  const there = file('there.mp4', 1, 0);
  const clips = frozen({ proxyPath: there, words: [] }) as never;
  // `toBe` asks for the very same object: an equal copy would fail here.
  expect(await dropMissingProxy(clips)).toBe(clips);
  expect(await dropMissingProxy(null)).toBeNull();
  expect(await dropMissingProxy(frozen({ proxyPath: at('gone.mp4'), runSeq: 3 }) as never)).toEqual({
    proxyPath: null,
    runSeq: 3,
  });
  const analysis = (...proxies: (string | null)[]) =>
    frozen({
      cameras: proxies.map((proxyPath) => ({ id: 'a', proxyPath })),
      stages: { proxy: true, words: true },
    }) as unknown as MulticamAnalysis;
  // The null proxy must not count as a missing one, or the stage would be reset and a copy
  // returned.
  const whole = analysis(there, null);
  expect(await dropMissingMulticamProxies(whole)).toBe(whole);
  // One missing file is enough to reset the proxy stage, while the other camera and the other
  // stage keep their values.
  expect(await dropMissingMulticamProxies(analysis(there, at('gone.mp4')))).toEqual({
    cameras: [
      { id: 'a', proxyPath: there },
      { id: 'a', proxyPath: null },
    ],
    stages: { proxy: false, words: true },
  });
});
