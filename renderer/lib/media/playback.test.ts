import { expect, it, vi } from 'vitest';
import type { StreamFacts } from '../../../shared/records/media.ts';
import {
  audioPlayable,
  canDecode,
  type DecodingQuery,
  decidePlayback,
  displayDims,
  hevcCodecString,
} from './playback.ts';

const hevc = (facts: Partial<StreamFacts> = {}): StreamFacts => ({
  ext: 'mov',
  vcodec: 'hevc',
  vtag: 'hvc1',
  profile: 'Main',
  level: 120,
  pixFmt: 'yuv420p',
  width: 1920,
  height: 1080,
  fps: null,
  bitRate: null,
  acodec: null,
  durationSec: 1,
  turned: false,
  rotation: null,
  ...facts,
});

it('shows a picture upright when it is turned a quarter, to within a degree', () => {
  const rotations = [90, -90, 270, 89.5, 90.5, 91, 0, null, 179.5, 181];
  const upright = rotations.filter((rotation) => displayDims(hevc({ rotation }))?.width === 1080);
  expect(upright).toEqual([90, -90, 270, 89.5, 90.5]);
  expect(displayDims(hevc({ height: 0 }))).toBeNull();
});

it('plays common sound, and none at all', () => {
  expect([null, 'AAC', 'ac3'].map(audioPlayable)).toEqual([true, true, false]);
});

it.each([
  [{}, 'hvc1.1.6.L120.B0'],
  [{ vtag: 'hev1', profile: 'Main 10', level: null }, 'hev1.2.4.L153.B0'],
  [{ vcodec: 'h264' }, null],
])('names the codec of %j', (facts, codec) => expect(hevcCodecString(hevc(facts))).toBe(codec));

it('asks the platform once about a kind of HEVC, and takes a jerky or failed answer as no', async () => {
  const smooth = vi.fn<DecodingQuery>(async () => ({ supported: true, smooth: true }));
  const answers = await Promise.all([
    canDecode(hevc(), smooth),
    canDecode(hevc({ bitRate: 1 }), smooth),
    canDecode(hevc({ vcodec: 'h264' }), smooth),
    canDecode(hevc({ fps: 60 }), async () => ({ supported: true, smooth: false })),
    canDecode(hevc({ fps: 120 }), () => Promise.reject(new Error('no mediaCapabilities'))),
  ]);
  expect(answers).toEqual([true, true, false, false, false]);
  const contentType = 'video/mp4; codecs="hvc1.1.6.L120.B0"';
  expect(smooth.mock.calls).toEqual([
    [{ type: 'file', video: { contentType, width: 1920, height: 1080, bitrate: 20_000_000, framerate: 30 } }],
  ]);
});

it.each([
  [{ acodec: 'aac', pixFmt: 'yuv420p10le' }, true, 'native'],
  [{ acodec: 'aac' }, false, 'proxy'],
  [{ pixFmt: 'yuv422p' }, true, 'proxy'],
  [{ vcodec: 'h264', pixFmt: null }, false, 'native'],
  [{ vcodec: 'h264', acodec: 'pcm_s16le' }, false, 'native-video-only'],
  [{ vcodec: 'h264', pixFmt: 'yuv420p10le' }, true, 'proxy'],
  [{ vcodec: 'h264', ext: 'mkv' }, false, 'proxy'],
  [{ vcodec: 'h264', playsOtherwise: true as const }, false, 'proxy'],
])('plays %j (HEVC decodes: %s) as %s', (facts, hevcOk, verdict) => {
  expect(decidePlayback(hevc(facts), hevcOk)).toBe(verdict);
  expect(decidePlayback(hevc(facts), hevcOk, true)).toBe('proxy');
});
