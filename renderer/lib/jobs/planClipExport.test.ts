import { expect, it } from 'vitest';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import { planClipExport } from './planClipExport.ts';

it.each([
  ['ships the framing that the stage shows, in job time', 60, true, [0, 20]],
  ['leaves framing to the engine where the preview ends early', 25, true, undefined],
  ['ships none without speaker tracking', 60, false, undefined],
])('an export %s', (_, framedSec, speakerTracking, span) => {
  const timeline = centreCropTimeline(1920, 1080, framedSec);
  const { framing } = planClipExport({
    clip: { id: 'a', path: '/a.mp4', name: 'a', durationSec: 60, trim: { start: 10, end: 30 } },
    preview: null,
    reframe: { status: 'ready', timeline, maxPeople: null, punchKey: null },
    settings: { speakerTracking, trackingMode: 'follow', tighten: 'off', slowZoom: false },
  });
  expect(framing.reframeTimeline?.segments.flatMap(({ start, end }) => [start, end])).toEqual(span);
});
