import { expect, test } from 'vitest';
import { changed } from '../../tests/drivers/records/changed.ts';
import { renderJobOf } from '../../tests/drivers/records/renderJobOf.ts';
import { centreCropTimeline } from '../framing/wholeShot.ts';
import { parseRenderJob } from './parseRenderJob.ts';

const full = renderJobOf({
  outputPath: '/out/clip.mp4',
  music: { track: '/music/a.mp3', volume: 0.2 },
  watermark: { png: null, text: ' me ', position: { cx: 0.9, cy: 0.9 }, opacity: 0.5, scale: 1 },
  trim: { start: 5, end: 20 },
  reframeTimeline: centreCropTimeline(1920, 1080, 15),
  words: [{ text: 'Hello', start: 0, end: 0.4, speaker: 1, speakerConf: 0.9 }],
  cutSpans: [{ start: 1, end: 2 }],
  pieces: [
    { start: 8, end: 9 },
    { start: 0, end: 4 },
  ],
  reframeSynthetic: true,
  speakerTracking: false,
  maxPeople: 2,
});

test('a job that went through a file is the job that was written', () => {
  expect(parseRenderJob(JSON.parse(JSON.stringify(full)))).toEqual(full);
});

test('what a job leaves out takes its default', () => {
  const { input, outputDir, api, captions, title } = renderJobOf();
  const told = {
    mode: 'bulk',
    input,
    outputDir,
    api,
    captions,
    title,
    words: [],
    pieces: [],
    style: 'Anton',
  };
  expect(parseRenderJob(told)).toEqual(renderJobOf());
});

test.each([
  ['input', ''],
  ['api', null],
  ['captions', undefined],
  ['trim', { start: 4, end: 4 }],
  ['resolution', '8k'],
  ['maxPeople', 9],
  ['words', [{ text: 'Hello', start: null, end: 1 }]],
  ['reframeTimeline', { version: 1, segments: [{}] }],
  ['music', 'loud'],
])('a damaged "%s" refuses the job by its name', (field, value) => {
  expect(() => parseRenderJob(changed(full, field, value))).toThrow(`"${field}"`);
});

test('a Street job keeps one framing for each interview, also where none was made', () => {
  const { captions, title, api } = full;
  const street = {
    mode: 'street',
    input: '/a.mp4',
    inputs: ['/a.mp4', '/b.mp4'],
    segments: [
      { source: 1, start: 3, end: 4 },
      { source: 0, start: 0, end: 2 },
    ],
    outputDir: '/out',
    api,
    captions,
    title,
    reframeTimelines: [null, full.reframeTimeline],
    streetTitle: { text: 'Why?', position: { cx: 0.5, cy: 0.2 }, scale: 1 },
  };
  expect(parseRenderJob(street)).toMatchObject({ ...street, words: null, imageReveal: null });
  expect(parseRenderJob({ ...street, reframeTimelines: undefined })).toMatchObject({
    reframeTimelines: [null, null],
  });
  expect(() => parseRenderJob({ ...street, inputs: ['/a.mp4'] })).toThrow("isn't there");
});
