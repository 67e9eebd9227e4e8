/*
 * Checks that buildJobConfig fills every unset choice with its default, and that the watermark and
 * the grade shrink to null when they would show nothing. Expected records come from renderJobOf,
 * which is called with just the fields that should differ, so a changed default shows up in the
 * first test.
 */
import { describe, expect, test } from 'vitest';
import { caption0, title0, wm0 } from '../../../shared/looks/defaultLooks.ts';
import { IDENTITY_LOOK } from '../../../shared/looks/pictureLook.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { renderJobOf } from '../../../tests/drivers/records/renderJobOf.ts';
import { buildJobConfig, exportWatermark, type JobSettings, jobLook } from './buildJobConfig.ts';

const { api, input, outputDir } = renderJobOf();
/**
 * Everything the user may leave alone is null here, so the first test runs the fallbacks; the
 * frozen record also makes a write to it fail.
 */
const settings: JobSettings = frozen({
  mode: 'edit',
  inputPath: input,
  outputDir,
  api,
  style: 'Anton',
  caption: caption0(),
  title: title0(),
  music: null,
  watermark: null,
  pictureLook: IDENTITY_LOOK,
  speakerTracking: null,
  slowZoom: null,
  trackingMode: null,
  peopleCount: null,
  tighten: null,
  resolution: null,
  bitrate: null,
  fps: null,
});

describe('a job', () => {
  test('takes the defaults for what nobody chose', () => {
    expect(buildJobConfig(settings)).toEqual(renderJobOf());
  });

  test('keeps an explicit no, and leaves out flags and lists that say nothing', () => {
    const chosen = { speakerTracking: false, slowZoom: false, peopleCount: 3, fillerWords: true } as const;
    // The expected record omits slowZoom because false is its default too. A false
    // reframeSynthetic or an empty pieces list in the output would make toEqual fail.
    expect(buildJobConfig({ ...settings, ...chosen, reframeSynthetic: false, pieces: [] })).toEqual(
      renderJobOf({ speakerTracking: false, maxPeople: 3, fillerWords: true }),
    );
  });
});

test.each([
  ['switched off', { on: false }, null],
  ['without anything to see', { text: '  ' }, null],
  ['with a text, sent as typed', { text: ' me ' }, { png: null, text: ' me ' }],
  ['with a picture', { text: '', png: '/logo.png' }, { png: '/logo.png', text: null }],
])('a watermark %s', (_, change, expected) => {
  const sent = exportWatermark({ ...wm0(), ...change });
  if (expected) expect(sent).toEqual({ ...expected, position: wm0().position, opacity: 0.6, scale: 1 });
  else expect(sent).toBeNull();
});

test('a grade is sent within its limits and without its name, a neutral one not at all', () => {
  expect(jobLook(IDENTITY_LOOK)).toBeNull();
  // Exposure 9 comes back as the upper limit 1.6, and a preset left in the result would break the
  // equality.
  expect(jobLook({ ...IDENTITY_LOOK, exposure: 9, preset: 'pop' })).toEqual({
    ...IDENTITY_LOOK,
    exposure: 1.6,
  });
});
