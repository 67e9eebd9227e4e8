import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, describe, expect, it } from 'vitest';
import type { DesktopApp } from '../../../desktop/types.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { StreamFacts } from '../../../shared/records/media.ts';
import { type MediaTools, ToolFailure } from '../tools/mediaTools.ts';
import { diskShortfall, estimatedProxyBytes } from './diskRoom.ts';
import { parseBench, parseProxyProgress } from './encoderOutput.ts';
import { createHardware } from './hardware.ts';
import { createProxies } from './proxies.ts';
import { proxyPlan } from './proxyPlan.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-proxies-'));
afterAll(() => rmSync(folder, { recursive: true }));
const source = join(folder, 'take.mkv');
writeFileSync(source, 'x');
const hash = 'a'.repeat(64);
const app = { path: () => folder, system: { onBattery: () => null } } as unknown as DesktopApp;

const facts = (patch: Partial<StreamFacts>) =>
  ({ vcodec: 'hevc', pixFmt: 'yuv420p', turned: false, ...patch }) as StreamFacts;

interface Encoder {
  args: string[];
  progress: (text: string) => void;
  end: () => void;
  fail: (errors: string) => void;
}

/** Proxies on a machine whose encoders do as the test says. */
function studio({
  platform = 'linux',
  known = facts({}),
}: {
  platform?: NodeJS.Platform;
  known?: StreamFacts;
} = {}) {
  const encoders: Encoder[] = [];
  const tools: MediaTools = {
    async run(_, args, { signal, onOutput } = {}) {
      if (args[0] === '-hide_banner') return { output: ' videotoolbox \nh264_videotoolbox', errors: '' };
      return new Promise((resolve, reject) => {
        signal?.addEventListener('abort', () => reject(signal.reason));
        encoders.push({
          args: [...args],
          progress: (text) => onOutput?.(Buffer.from(text)),
          end: () => {
            writeFileSync(args.at(-1)!, '');
            resolve({ output: '', errors: 'bench: utime=1.0s stime=0.5s rtime=2.0s' });
          },
          fail: (errors) => reject(new ToolFailure('ffmpeg exited 1', errors)),
        });
      });
    },
  };
  const hardware = createHardware(tools, platform, {});
  const proxies = createProxies({
    app,
    tools,
    hardware,
    streams: { probe: async () => known },
    driveAnswers: async () => true,
  });
  const events: EngineEvent[] = [];
  const ask = (wish = {}) =>
    proxies.make({
      ...{ source, hash, durationSec: 10, forceReencode: undefined, videoNative: undefined },
      send: (event) => events.push(event),
      ...wish,
    });
  /** The encoder that starts next. */
  const encoder = async (index: number) => {
    await expect.poll(() => encoders.length).toBeGreaterThan(index);
    return encoders[index]!;
  };
  return { proxies, ask, encoder, encoders, events };
}

let room = studio();
beforeEach(() => {
  rmSync(join(folder, 'clips-projects'), { recursive: true, force: true });
  room = studio();
});

it.each([
  ['H264', 'yuv420p', 'copy'],
  ['vp9', null, 'copy'],
  ['h264', 'yuv422p10le', 'reencode'],
  ['hevc', 'yuv420p', 'reencode'],
  [null, null, 'reencode'],
] as const)('a picture in %s, %s is a %s', (vcodec, pixFmt, plan) =>
  expect(proxyPlan(vcodec, pixFmt)).toBe(plan),
);

it('reads what the encoder tells of its work', () => {
  expect(parseBench('bench: maxrss=1kB\nbench: utime=12.3s stime=0.4s rtime=2.5s')).toEqual({
    ...{ utime: 12.3, stime: 0.4, rtime: 2.5 },
  });
  expect(parseBench('')).toBeNull();
  expect(parseProxyProgress('fps=30\nout_time_us=2500000\nspeed=2x')).toBe(2.5);
  expect(parseProxyProgress('out_time_us=N/A')).toBeNull();
});

it('leaves room on the disk', () => {
  expect(diskShortfall(600e6, estimatedProxyBytes(100))).toBe(0);
  expect(diskShortfall(500_000_000, estimatedProxyBytes(100))).toBe(88_870_912);
  expect(diskShortfall(0, estimatedProxyBytes(Number.NaN))).toBe(0);
  expect(diskShortfall(null, 1e12)).toBe(0);
});

describe('a proxy', () => {
  it('is made once for all who ask, then answered without a tool', async () => {
    const asked = Array.from({ length: 10 }, () => room.ask());
    const encoder = await room.encoder(0);
    encoder.progress('out_time_us=2500000');
    encoder.end();
    const path = join(folder, 'clips-projects/proxies', `${hash}.mp4`);
    expect(new Set(await Promise.all([...asked, room.ask()]))).toEqual(new Set([path]));
    expect(await room.ask()).toBe(path);
    expect(room.encoders).toHaveLength(1);
    const runId = `proxy-${hash}`;
    expect(room.events).toEqual([
      { type: 'stage', runId, stage: 'proxy', pct: 0.25, message: 'preparing preview' },
      { type: 'done', runId, outputs: [path] },
      // For the one who asked when it was finished.
      { type: 'done', runId, outputs: [path] },
    ]);
    const records = join(folder, 'timing');
    await expect
      .poll(() => JSON.parse(readFileSync(join(records, readdirSync(records)[0]!), 'utf8')))
      .toMatchObject({
        mode: 'proxy',
        context: { verdict: 'proxy', proxyTier: 'software', media: { sourceSec: 10, vcodec: 'hevc' } },
      });

    rmSync(path);
    void room.ask().catch(() => {});
    await room.encoder(1);
    room.proxies.cancelAllProxies();
  });

  it('stops when cancelled, without an error on the screen, and can be asked for again', async () => {
    const asked = room.ask();
    await room.encoder(0);
    room.proxies.cancelProxy('no hash');
    room.proxies.cancelProxy(hash);
    const again = room.ask();
    await expect(asked).rejects.toThrow(/^cancelled \(LMX-CLIPS-6004\)$/);
    (await room.encoder(1)).end();
    await again;
    expect(room.events.map(({ type }) => type)).toEqual(['done']);
  });

  it('gives way to another one of the same recording, and never shares its file', async () => {
    const quiet = room.ask({ videoNative: true });
    expect((await room.encoder(0)).args).toContain('copy');
    const forced = room.ask({ forceReencode: true });
    await expect(quiet).rejects.toThrow('cancelled');
    const encoder = await room.encoder(1);
    expect(encoder.args).toContain('libx264');
    encoder.end();
    await forced;
  });

  it('tries the hardware first, and no more once it has failed', async () => {
    const mac = studio({ platform: 'darwin' });
    const asked = mac.ask();
    const usedBy = async (index: number) => {
      const { args, fail } = await mac.encoder(index);
      fail('cannot');
      return [args.includes('-hwaccel'), args.includes('h264_videotoolbox')];
    };
    expect([await usedBy(0), await usedBy(1), await usedBy(2)]).toEqual([
      [true, true],
      [false, true],
      [false, false],
    ]);
    await expect(asked).rejects.toThrow('cannot (LMX-CLIPS-6004)');
    const again = mac.ask();
    expect(await usedBy(3)).toEqual([false, false]);
    await expect(again).rejects.toThrow();

    // The graphics card would lose both.
    for (const patch of [{ turned: true }, { hdr: 'smpte2084' }]) {
      const mac = studio({ platform: 'darwin', known: facts(patch) });
      void mac.ask().catch(() => {});
      expect((await mac.encoder(0)).args).not.toContain('-hwaccel');
      mac.proxies.cancelAllProxies();
    }
  });

  it('ends at once on a full disk', async () => {
    const mac = studio({ platform: 'darwin' });
    const asked = mac.ask();
    (await mac.encoder(0)).fail('av_write_frame(): no space left on device');
    const message = 'Not enough disk space to prepare a preview. (LMX-CLIPS-6005)';
    await expect(asked).rejects.toThrow(message);
    expect(mac.events).toEqual([{ type: 'error', runId: `proxy-${hash}`, stage: 'proxy', message }]);
    expect(mac.encoders).toHaveLength(1);
  });

  it('is refused for what is no recording, and where there is no room', async () => {
    await expect(room.ask({ hash: 'A'.repeat(64) })).rejects.toThrow('invalid proxy hash');
    await expect(room.ask({ source: '-i' })).rejects.toThrow('invalid proxy source');
    await expect(room.ask({ durationSec: 1e12 })).rejects.toThrow(
      /^Not enough disk space to prepare a preview — free about [\d.]+ GB on that drive and try again\. \(LMX-CLIPS-6005\)$/,
    );
    expect(() => room.proxies.proxyPathFor('../x')).toThrow('invalid proxy hash');
    expect(room.encoders).toEqual([]);
  });
});
