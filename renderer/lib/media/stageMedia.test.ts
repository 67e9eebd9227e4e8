import { beforeEach, expect, test, vi } from 'vitest';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { afterStage } from './stageFirst.ts';
import { type OpenedMedia, openStageMedia, type StageMedia } from './stageMedia.ts';

const FILM = { path: '/film.mov', durationSec: 60 };

/** A host whose copies are made when the test says so. */
function createHost() {
  const copies: { reencode: boolean; finish: (path: string) => void; fail: (error: Error) => void }[] = [];
  const listeners = new Set<(event: EngineEvent) => void>();
  let loads = 0;
  const host = {
    isThere: true,
    mediaUrl: async (path: string, fresh?: boolean) => {
      if (!host.isThere) throw new Error(`media file not found: ${path}`);
      return fresh ? `${path}?${++loads}` : path;
    },
    clipsProbeStream: async (): Promise<object | null> => ({ acodec: 'aac' }),
    clipsHash: async () => 'hash',
    clipsProxyPath: async () => '/copy.mp4',
    clipsMakeProxy: (_: string, __: string, ___: number, reencode: boolean) =>
      new Promise((finish, fail) => copies.push({ reencode, finish, fail })),
    clipsCancelProxy: vi.fn(),
    onProgress: (listener: (event: EngineEvent) => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  const progress = (pct: number) => {
    for (const listener of listeners)
      listener({ type: 'stage', runId: 'proxy-hash', stage: 'proxy', pct, message: '' });
  };
  return { host, copies, listeners, progress };
}

let desk: ReturnType<typeof createHost>;
let shown: StageMedia;
const open = (film = FILM) =>
  openStageMedia(film, (media) => {
    shown = media;
  });
const until = (media: Partial<StageMedia>) => expect.poll(() => shown).toMatchObject(media);

beforeEach(() => {
  desk = createHost();
  vi.stubGlobal('window', { lumvex: desk.host });
});

test('a film that the player fails on plays as a copy, already while that grows', async () => {
  const opened = open();
  await until({ url: '/film.mov', preparing: null });
  opened.cantPlay();
  await until({ url: null, preparing: 0 });
  await expect.poll(() => desk.copies).toHaveLength(1);
  desk.progress(0.01);
  expect(shown).toMatchObject({ url: null, preparing: 0.01 });
  desk.progress(0.2);
  await until({ url: '/copy.mp4?1', preparing: 0.2 });
  desk.progress(0.3);
  desk.copies[0]!.finish('/copy.mp4');
  await until({ url: '/copy.mp4?2', preparing: null });

  opened.cantPlay();
  await expect.poll(() => desk.copies.map(({ reencode }) => reencode)).toEqual([false, true]);
  opened.close();
  expect(desk.host.clipsCancelProxy).toHaveBeenCalledWith('hash');
  desk.copies[1]!.fail(new Error('cancelled'));
  await expect.poll(() => desk.listeners.size).toBe(0);
  expect(shown.problem).toBeNull();
});

test.each([
  ['sound that the browser leaves out', { acodec: 'ac3' }],
  ['another clock or sound track than its export', { acodec: 'aac', playsOtherwise: true }],
])('a film with %s plays as a copy', async (_, facts) => {
  desk.host.clipsProbeStream = async () => facts;
  open();
  await expect.poll(() => desk.copies).toHaveLength(1);
});

test.each<[string, (opened: OpenedMedia) => void]>([
  ['shows a picture', (opened) => opened.plays()],
  ['is left', (opened) => opened.close()],
  [
    'gives up',
    (opened) => {
      desk.host.isThere = false;
      opened.cantPlay();
    },
  ],
])('the timeline waits until the stage %s', async (_, end) => {
  const opened = open();
  const drawn = vi.fn();
  const waiting = afterStage(FILM.path).then(drawn);
  await until({ url: '/film.mov' });
  expect(drawn).not.toHaveBeenCalled();
  end(opened);
  await waiting;
});

test('a film that was saved anew is shown anew when it is selected again', async () => {
  let version: string | null = 'first';
  vi.stubGlobal('window', { lumvex: desk.host, lumvexExtras: { fileVersion: async () => version } });
  desk.host.mediaUrl = async (path) => `${path}?${version}`;
  const opened = open();
  await until({ url: '/film.mov?first' });
  version = 'second';
  opened.retry();
  await until({ url: '/film.mov?second' });
  // Its drive is asleep.
  version = null;
  opened.retry();
  await new Promise(setImmediate);
  expect(shown.url).toBe('/film.mov?second');
});

test('what keeps a film from playing is told, and another try is free', async () => {
  open({ ...FILM, durationSec: 0 });
  expect(shown.problem).toMatch(/can't be read/);

  desk.host.isThere = false;
  const opened = open();
  await until({ url: null, problem: "This video isn't where it was. Put it back, then select it again." });
  desk.host.isThere = true;
  opened.retry();
  await until({ url: '/film.mov', problem: null });

  opened.cantPlay();
  await expect.poll(() => desk.copies).toHaveLength(1);
  desk.copies[0]!.fail(new Error('Not enough disk space — free about 2.0 GB. (LMX-CLIPS-6005)'));
  await until({ preparing: null, problem: 'Not enough disk space — free about 2.0 GB.' });
});
