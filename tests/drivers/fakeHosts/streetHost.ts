/*
 * Fixed answers for the Street store: one interview of twenty seconds, told as captions, as a
 * framing, as a face scan and as a followed person. They all derive from the same seconds, seats
 * and turns, so the speaker of a word is also the one framed at that time. `createStreetHost`
 * serves them through a bridge on `window` and keeps saved projects in a map that the test can
 * read.
 */
import { vi } from 'vitest';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { FaceScan, FollowRequest, FollowResult } from '../../../shared/records/people.ts';
import type { PreviewAnswer, PreviewRefusal } from '../../../shared/records/preview.ts';
import type { StreetProject } from '../../../shared/records/streetProject.ts';

const SECONDS = Array.from({ length: 20 }, (_, second) => second);
/**
 * Face centres as fractions of the picture's width. The first two belong to the talkers, the third
 * to the person in between.
 */
const SEATS = [0.25, 0.75, 0.5];

/** Two people take turns of five seconds. */
const talkerAt = (second: number): number => Math.floor(second / 5) % 2;
const faceOf = (seat: number, seconds = SECONDS) =>
  seconds.map((t) => ({ t, x: SEATS[seat]!, y: 0.4, h: 0.15 }));

export const HEARD: PreviewAnswer = {
  title: '',
  words: SECONDS.map((t) => ({
    word: `w${t}`,
    start: t,
    end: t + 0.9,
    speaker: talkerAt(t),
    speakerConf: 1,
  })),
};

export const FRAMED: ReframeTimeline = {
  version: 1,
  width: 1920,
  height: 1080,
  speakers: { 0: { track: 0 }, 1: { track: 1 } },
  segments: [0, 5, 10, 15].map((start) => {
    const track = talkerAt(start);
    // The crop's left edge in pixels, half its width of 608 left of the face: for seat 0 that is
    // 0.25 × 1920 − 304 = 176, which centres the crop on 480.
    const keyframes = [{ t: start, x: SEATS[track]! * 1920 - 304, y: 0 }];
    // Each second equals its index, so the slice from 5 to 10 holds seconds 5 to 9.
    const seen = faceOf(track, SECONDS.slice(start, start + 5));
    // The framing counts in pixels, while the scan keeps fractions.
    const face = seen.map(({ t, x, y, h }) => ({ t, x: x * 1920, y: y * 1080, h: h * 1080 }));
    return {
      start,
      end: start + 5,
      layout: 'single',
      punch: true,
      crops: [{ track, w: 608, h: 1080, keyframes, face }],
    };
  }),
};

/** The two who talk, and somebody between them whom the framing doesn't know. */
export const SCANNED: FaceScan = {
  version: 1,
  width: 1920,
  height: 1080,
  sampleFps: 1,
  tracks: SEATS.map((_, seat) => ({ track: 100_000 + seat, spans: [[0, 20]], samples: faceOf(seat) })),
};

export const followedAround = (t: number): FollowResult => ({
  version: 1,
  snapped: { x: 0.5, y: 0.4, w: 0.1, h: 0.15 },
  samples: faceOf(2, [t, t + 1]),
  spans: [[t, t + 1]],
  stopped: { back: 'lost', fwd: 'lost' },
});

export const interview = (name: string, folder = '') => ({
  path: `${folder}/${name}`,
  name,
  durationSec: 20,
});

/** A host for the Street store, in which every file is the same interview and its name is its hash. */
export function createStreetHost() {
  const records = new Map<string, StreetProject>();
  const bridge = {
    clipsHash: vi.fn(async (path: string) => path.split('/').at(-1)!),
    streetLoadProject: vi.fn(async (hash: string) => records.get(hash) ?? null),
    streetSaveProject: vi.fn(async (record: StreetProject, _options?: { aside?: boolean }) => {
      // Saved as a copy, so later changes in the store don't alter what a test finds in `records`.
      records.set(record.hash, structuredClone(record));
    }),
    previewCaptions: vi.fn(async (..._: unknown[]): Promise<PreviewAnswer | PreviewRefusal | null> => HEARD),
    previewReframe: vi.fn(async () => FRAMED),
    cancelRender: vi.fn(async () => {}),
    scanFaces: vi.fn(async () => SCANNED),
    cancelFaceScan: vi.fn(async () => {}),
    followPerson: vi.fn(async (_path: string, { clicks, from }: FollowRequest) =>
      followedAround(clicks[from]!.t),
    ),
    cancelFollow: vi.fn(async () => {}),
    // Subscribing gives back a function to unsubscribe; no progress is sent.
    onStreetProgress: () => () => {},
  };
  vi.stubGlobal('window', { lumvex: bridge });
  return { bridge, records };
}
