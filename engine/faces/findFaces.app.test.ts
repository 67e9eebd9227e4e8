import { expect, test } from 'vitest';
import { spokenFootage } from '../../tests/fixtures/spokenFootage.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../protocol/passTimer.ts';
import type { DetectorKind } from './detector.ts';
import { findFaces } from './findFaces.ts';

const ffmpeg = createFfmpeg({
  engineHome: '/nowhere',
  signal: new AbortController().signal,
  timer: createPassTimer('test'),
});

test.each<DetectorKind>(['accurate', 'fast'])(
  '%s: sees the people of each frame where they are',
  async (kind) => {
    const { path } = await spokenFootage({
      width: 640,
      height: 360,
      seconds: 14,
      sound: false,
      frameRate: 10,
    });
    const { video } = await ffmpeg.probe(path);
    // Out of order, further apart than one seek reaches, and one after the end.
    const seen = await findFaces(path, [13.5, 0, 0.5, 20], { ffmpeg, video: video!, threads: 1, kind });
    expect(seen.map(({ t }) => t)).toEqual([0, 0.5, 13.5]);
    const places = seen.map(({ faces }) => faces.map(({ x }) => x).toSorted((a, b) => a - b));
    // The camera pans to the right in the first half second: everybody moves to the left.
    expect(places[0]!.length).toBeGreaterThanOrEqual(3);
    expect(places[0]![0]).toBeCloseTo(0.14, 1);
    expect(places[1]![0]).toBeLessThan(places[0]![0]!);
  },
);
