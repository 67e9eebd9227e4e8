/*
 * Checks which framing ends up in an export or on the stage, for Edit clips and for Clips
 * highlights, and when Tighten gives way to automatic editing. Each candidate framing has its crop
 * at a different x, so the x that comes out tells which one was chosen. The start and end beside
 * it show whether source time was turned into job time.
 */
import { describe, expect, test } from 'vitest';
import { timelineToDoc } from '../../../shared/framing/layoutDoc.ts';
import { cropAt } from '../../../shared/framing/rectAt.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { zoomOf } from '../../../tests/drivers/records/zoomOf.ts';
import { trackedStageTimeline } from '../framing/trackedTimeline.ts';
import { clipsJobFields, clipsPreviewTimeline } from './clipsFraming.ts';
import { editJobFields, editStageTimeline, type FramedClip } from './editFraming.ts';
import { tightenOverride } from './tightenOverride.ts';

const dims = { width: 1920, height: 1080 };
const settings = { tighten: 'gentle', slowZoom: true, speakerTracking: true } as const;

/** Framing whose crop stands at `x`, to tell one from another. */
const framingAt = (x: number, durationSec: number): ReframeTimeline =>
  frozen({
    version: 1,
    ...dims,
    segments: [
      {
        start: 0,
        end: durationSec,
        layout: 'single',
        crops: [{ track: 0, w: 606, h: 1080, keyframes: [{ t: 0, x, y: 0 }] }],
      },
    ],
  });
/**
 * Reduces each segment to its start, its end and the x of its first crop at that start; no
 * timeline gives null.
 */
const seen = (timeline: ReframeTimeline | null) =>
  timeline?.segments.map(({ start, end, crops }) => [start, end, cropAt(crops[0]!, start).x]) ?? null;

/**
 * The tracked framing is in source seconds and covers all 60, while the clip's own framing is in
 * job time and covers its 10.
 */
const tracked = framingAt(100, 60);
const own = framingAt(900, 10);
/**
 * The zoom begins 3 seconds after the trim does, so the x read at the start is still that of the
 * framing underneath.
 */
const zooms = [zoomOf(23, 24)];
const trim = { start: 20, end: 30 };
const base: FramedClip = { durationSec: 10, sourceDurationSec: 60, trim };

describe('Edit', () => {
  // The columns are the change to the clip, the tracked framing, the expected segments in job
  // time, and whether the crop was made up. With zooms, the clip's own framing is moved 20 seconds
  // forward for the stage and back again for the export, which is why it ends as 0 to 10.
  test.each<[string, Partial<FramedClip>, ReframeTimeline | null, number[][] | null, boolean]>([
    ['without zooms the engine frames', {}, tracked, null, false],
    ['without zooms its own framing goes along', { reframeTimeline: own }, tracked, [[0, 10, 900]], false],
    ['zooms go over the tracked framing', { zooms, reframeTimeline: own }, tracked, [[0, 10, 100]], false],
    [
      'a clip from Clips keeps its framing',
      { zooms, reframeTimeline: own, keepAspect: true },
      tracked,
      [[0, 10, 900]],
      false,
    ],
    [
      'untracked, its own framing carries the zooms',
      { zooms, reframeTimeline: own },
      null,
      [[0, 10, 900]],
      false,
    ],
    ['else a centre crop does', { zooms, sourceDims: dims }, null, [[0, 10, 656]], true],
    ['a source of unknown size is left to the engine', { zooms }, null, null, false],
  ])('%s', (_, change, framing, expected, synthetic) => {
    const clip = frozen({ ...base, ...change });
    // The tracked framing goes in twice, once to build the stage and once to decide whether the
    // result is synthetic.
    const fields = editJobFields(clip, settings, editStageTimeline(framing, clip), framing);
    expect(seen(fields.reframeTimeline)).toEqual(expected);
    expect(fields).toMatchObject({ reframeSynthetic: synthetic, slowZoom: !clip.zooms, tighten: 'gentle' });
  });

  test('automatic editing switches Tighten and the slow zoom off', () => {
    // The clip has no zooms and the settings ask for the slow zoom, so the false below depends on
    // zoomsOn being true for an automatically edited clip.
    const fields = editJobFields({ ...base, autoEdited: true }, settings, tracked, tracked);
    expect(fields).toMatchObject({ tighten: 'off', slowZoom: false });
  });

  test('tracked framing shows only when it is ready and wanted', () => {
    const ready = { status: 'ready', timeline: tracked } as const;
    // The check is for the same object: following passes the engine's timeline on as it is.
    expect(trackedStageTimeline(ready, true, 'follow', base)).toBe(tracked);
    expect(trackedStageTimeline(ready, false, 'follow', base)).toBeNull();
    expect(trackedStageTimeline({ status: 'loading', timeline: null }, true, 'lock', base)).toBeNull();
  });
});

describe('Clips', () => {
  const doc = timelineToDoc(framingAt(300, 60));
  const ready = { status: 'ready', timeline: tracked } as const;
  const plain = { start: 30, end: 45 };
  // This zoom also starts after its highlight, at 33 against 30, which leaves the x at the start
  // unzoomed.
  const zoomed = { ...plain, zooms: [zoomOf(33, 35)] };
  const source = { dims, sourceDuration: 60 };

  test.each([
    ['its document, in its own time', plain, doc, [[0, 15, 300]], false],
    ['nothing without a document', plain, null, null, false],
    ['its document with the zooms', zoomed, doc, [[0, 15, 300]], false],
    ['a zoomed centre crop without one', zoomed, null, [[0, 15, 656]], true],
  ])('a highlight exports %s', (_, highlight, framing, expected, synthetic) => {
    // The highlight runs from 30 to 45, so whatever framing it exports has to come out as 0 to 15.
    const fields = clipsJobFields(highlight, settings, { doc: framing, ...source });
    expect(seen(fields.reframeTimeline)).toEqual(expected);
    expect(fields.reframeSynthetic).toBe(synthetic);
  });

  test('the stage shows the live document, else the saved one, else the preview unless there are zooms', () => {
    const shown = (highlight: typeof plain, docs: { live?: typeof doc; saved?: typeof doc }) =>
      seen(clipsPreviewTimeline(highlight, docs, ready, 'follow', dims, 60))?.[0]?.[2];
    // The saved document here has its crop at 900, so 300 proves that the live one wins.
    expect(shown(plain, { live: doc, saved: timelineToDoc(own) })).toBe(300);
    expect(shown(plain, { saved: doc })).toBe(300);
    expect(shown(plain, {})).toBe(100);
    // The tracked entry is ready here as well, yet the zooms turn it down in favour of the centre
    // crop.
    expect(shown(zoomed, {})).toBe(656);
    // Ties the 656 used in these tests to what centreCropTimeline gives for this picture size.
    expect(seen(centreCropTimeline(1920, 1080, 60))![0]![2]).toBe(656);
  });
});

test.each([
  [
    'edit',
    { editClip: { autoEdited: true } },
    true,
    "Auto-edit made this clip's cuts, so Tighten is off for it.",
  ],
  ['clips', { approved: [{}, { autoEdited: true }] }, false, 'Auto-edited clips export without Tighten.'],
  ['clips', { approved: [{}], editClip: { autoEdited: true } }, false, null],
])('Tighten in %s beside automatic editing', (mode, clips, hideChoice, note) => {
  // In the last Clips row only the Edit clip is automatically edited, which must not bring up a
  // note: there the approved highlights count.
  expect(tightenOverride(mode, clips)).toEqual({ hideChoice, note });
});
