/*
 * Checks how the timeline's pictures and sound bars are chosen, painted and cached. The geometry
 * and painting cases compare numbers, with a stub for the canvas. The cache cases run on fake
 * timers against a loader that logs what it is asked for and what is freed. Sheets, images and log
 * entries share the text "tier chunk", so the logs can be compared directly.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FILMSTRIP_TIERS } from '../../../../shared/media/filmstripTiers.ts';
import type { FilmstripSheet, FilmstripTier } from '../../../../shared/records/media.ts';
import { mediaSlices } from '../mediaSlices.ts';
import { createTimelineMediaCache, type FilmstripAsk, type MediaCacheOptions } from './mediaCache.ts';
import { paintTier } from './paintMedia.ts';
import { chunksCovering, coarseBand, tierForScale } from './sheetGeometry.ts';
import { waveformBars } from './waveformBars.ts';

const sheetOf = (tier: FilmstripTier, chunk: number): FilmstripSheet => {
  const { chunkSec, intervalSec } = FILMSTRIP_TIERS[tier];
  return {
    url: `${tier} ${chunk}`,
    tileW: 128,
    tileH: 72,
    count: 96,
    startSec: chunk * chunkSec,
    intervalSec,
  };
};

it('finds the sheets and the tier of a view', () => {
  expect(chunksCovering('coarse', 0, 768, 768)).toEqual([0, 1]);
  expect(chunksCovering('fine', -5, 0, 768)).toEqual([]);
  // The middle of the view would put the band past the end, so it is pushed back to the last 24 of
  // 47 sheets.
  const band = coarseBand({ fromSec: 17_000, toSec: 17_100, durationSec: 18_000 }, 24);
  expect([band[0], band.length]).toEqual([23, 24]);
  // Half a tile is 30.2 pixels, and each pair of scales lies just on either side of where a tier's
  // tiles stand that far apart.
  expect([121, 120, 30.3, 30].map((pxPerSec) => tierForScale(pxPerSec, 60.4))).toEqual([
    'fine',
    'mid',
    'mid',
    'coarse',
  ]);
});

describe('painting', () => {
  /** The source second, the left edge and the width of everything that is drawn. */
  function painted(
    tier: FilmstripTier,
    pxPerSec: number,
    spans: [at: number, start: number, end: number][],
    offsetSec = 0,
  ) {
    const drawn: number[][] = [];
    // Turns the crop's left edge back into the source second of its tile. The skipped places are
    // the crop's top and size, and the target's top.
    const drawImage = (sheet: FilmstripSheet, sourceX: number, ...[, , , left, , width]: number[]) =>
      drawn.push([sheet.startSec + Math.floor(sourceX / 128) * sheet.intervalSec, left!, width!]);
    const slices = mediaSlices(
      spans.map(([at, start, end]) => ({ at, start, end })),
      { pxPerSec, offsetSec },
      160,
    );
    // The sheet doubles as its own image, so that `drawImage` can read the start and interval from
    // it.
    const sheet = (of: FilmstripTier, chunk: number) => ({
      sheet: sheetOf(of, chunk),
      image: sheetOf(of, chunk) as never,
    });
    paintTier(
      { context: { drawImage } as never, ratio: 1, height: 34, pxPerSec, slices },
      { tier, tileWidth: 60.4, durationSec: 14_400, sheet },
    );
    return drawn.map((numbers) => numbers.join(' '));
  }

  // At 40 pixels a second a tile is drawn every 2 seconds, 80 pixels apart: 60 for the tile, then
  // 20 of its repeat. Panned to 95, the tiles still fall on even seconds, so 94 is cropped at the
  // left edge. In the last case, the tile at 484 reaches on to 968 and so fills 800 to 880.
  it.each<[string, Parameters<typeof painted>, string[]]>([
    [
      'a tile repeats until the next',
      ['mid', 40, [[0, 0, 99]]],
      ['0 0 60', '0 60 20', '2 80 60', '2 140 20'],
    ],
    [
      'panning keeps the tiles',
      ['mid', 40, [[0, 0, 99]], 95],
      ['94 0 20', '94 20 20', '96 40 60', '96 100 20', '98 120 40'],
    ],
    [
      'each slice shows its own source',
      [
        'mid',
        40,
        [
          [0, 10, 11],
          [1, 50, 51],
        ],
      ],
      ['10 0 40', '50 40 40'],
    ],
    ['a tile reaches in from the sheet before', ['coarse', 0.125, [[0, 800, 880]]], ['484 0 10']],
  ])('%s', (_, view, expected) => expect(painted(...view)).toEqual(expected));

  it('makes bars of the loudest sample, in decibels', () => {
    const amplitudes = Float32Array.of(0, 1, 0.5, 0.2, 0.1, 0, 0.01, 0);
    // Each bar spans a second, which is two buckets. The first and last lie outside the sound and
    // stay 0. A peak of 0.5 is about -6 dB, so (1 - 6.02 / 40) ** 1.5 gives 0.783; 0.01 is -40 dB,
    // the floor.
    const bars = waveformBars({ sampleRate: 8, bucketSize: 4, totalSamples: 32, amplitudes }, -1, 5, 6);
    expect(bars.map((bar) => Number(bar.toFixed(3)))).toEqual([0, 1, 0.783, 0.354, 0, 0]);
  });
});

describe('the cache', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  function cacheWith(options: MediaCacheOptions = {}) {
    const asked: string[] = [];
    const freed: string[] = [];
    const slowly = <T>(answer: T) => new Promise<T>((resolve) => setTimeout(resolve, 10, answer));
    let isSavedAnew = false;
    const cache = createTimelineMediaCache<string>(
      {
        filmstrip({ path, tier, chunk }) {
          asked.push(`${tier} ${chunk}`);
          return slowly(path === 'broken' ? null : sheetOf(tier, chunk));
        },
        waveform(path) {
          asked.push(path);
          return slowly(
            path === 'broken'
              ? null
              : { sampleRate: 8, bucketSize: 1, totalSamples: 1, amplitudes: new ArrayBuffer(4) },
          );
        },
        image: async (url) => url,
        dispose: (image) => freed.push(image),
        // `acquire` calls this when nobody holds the file yet, so a replaced file is forgotten
        // before its new holder asks for sheets.
        check: (path): unknown => isSavedAnew && cache.forget(path),
      },
      options,
    );
    const request = (ask: Partial<FilmstripAsk>) =>
      cache.request({ path: 'a', durationSec: 1000, fromSec: 0, toSec: 10, tier: 'fine', ...ask });
    const saveAnew = () => {
      isSavedAnew = true;
    };
    return { cache, request, asked, freed, saveAnew };
  }

  it('loads two at a time, coarse first, and serves only the last request of a burst', async () => {
    const { cache, request, asked } = cacheWith();
    const loaded = vi.fn();
    cache.subscribe('a', loaded);
    request({});
    // No timer has run yet: the first request starts its loads within the call.
    expect(asked).toEqual(['coarse 0', 'coarse 1']);
    for (const fromSec of [100, 200, 300]) {
      request({ fromSec, toSec: fromSec + 10 });
      await vi.advanceTimersByTimeAsync(50);
    }
    await vi.runAllTimersAsync();
    // The requests come 50 ms apart, less than the delay of 80, so each cancels the one before.
    // Only 300 to 310 is served, by fine 12; fine 0 is from the first request.
    expect(asked).toEqual(['coarse 0', 'coarse 1', 'coarse 2', 'fine 0', 'fine 12']);
    expect([cache.generation('a'), loaded.mock.calls.length, cache.sheet('a', 'fine', 12)?.image]).toEqual([
      5,
      5,
      'fine 12',
    ]);
  });

  it('has every picture of four hours in view, and frees the sheet that was used longest ago', async () => {
    const { cache, request, asked, freed } = cacheWith({ sheetLru: 40 });
    // Half of the cache would be 20 sheets, but without a finer tier the budget grows to hold all
    // 38.
    request({ tier: 'coarse', durationSec: 14_400, toSec: 14_400 });
    await vi.runAllTimersAsync();
    expect(asked).toHaveLength(38);
    // Reading a sheet marks it as used, which leaves coarse 1 as the oldest. The three sheets of
    // `b` then make 41, one too many.
    cache.sheet('a', 'coarse', 0);
    request({ path: 'b', tier: 'coarse' });
    await vi.runAllTimersAsync();
    expect(freed).toEqual(['coarse 1']);
  });

  it('drops waiting work, and forgets failures, with the last holder', async () => {
    const { cache, request, asked } = cacheWith();
    const look = () => {
      request({ path: 'broken', durationSec: 10, tier: 'coarse' });
      cache.waveform('broken');
      return vi.runAllTimersAsync();
    };
    cache.acquire('broken');
    cache.acquire('broken');
    await look();
    cache.release('broken');
    await look();
    // The second look adds nothing: one holder is left, so both failures are still remembered.
    expect(asked.splice(0)).toEqual(['coarse 0', 'broken']);
    cache.release('broken');
    await look();
    expect(asked.splice(0)).toEqual(['coarse 0', 'broken']);

    request({});
    // Coarse 2 and fine 0 are still waiting and get dropped; the two loads under way finish.
    cache.release('a');
    await vi.runAllTimersAsync();
    expect(asked).toEqual(['coarse 0', 'coarse 1']);
  });

  it('keeps finished sheets for the next holder, but not those of another video under the name', async () => {
    const { cache, request, asked, freed, saveAnew } = cacheWith();
    const look = async () => {
      cache.acquire('a');
      request({ tier: 'coarse', durationSec: 10 });
      await vi.runAllTimersAsync();
      request({ tier: 'coarse', durationSec: 10 });
      await vi.runAllTimersAsync();
      cache.release('a');
      return [asked.length, freed.length];
    };
    expect([await look(), await look()]).toEqual([
      [1, 0],
      [1, 0],
    ]);
    saveAnew();
    // The old sheet is freed once and loaded once more; the second request within the look finds
    // the new one.
    expect(await look()).toEqual([2, 1]);
  });

  it('loads an evicted waveform again', async () => {
    const { cache, asked } = cacheWith({ waveformLru: 1 });
    // With room for one, `b` evicts `a`. The eviction must also clear the mark that `a` was asked
    // for, or it would never load again.
    for (const path of ['a', 'a', 'b', 'a']) {
      cache.waveform(path);
      await vi.runAllTimersAsync();
    }
    expect(asked).toEqual(['a', 'b', 'a']);
  });
});
