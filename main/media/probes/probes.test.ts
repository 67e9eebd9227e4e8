import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, describe, expect, it } from 'vitest';
import { type MediaTools, ToolFailure, ToolTimeout } from '../tools/mediaTools.ts';
import { createDurationProbe } from './durationProbe.ts';
import { noteLateProbes } from './lateProbes.ts';
import { displayRotation, parseRate, parseStreamProbe } from './streamFacts.ts';
import { createStreamProbe } from './streamProbe.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-probes-'));
afterAll(() => rmSync(folder, { recursive: true }));
const file = (name: string, text = 'x') => {
  writeFileSync(join(folder, name), text);
  return join(folder, name);
};

const answerOf = (stream: object, format: object = {}) =>
  JSON.stringify({
    streams: [
      { codec_type: 'audio', codec_name: 'aac' },
      { codec_type: 'video', ...stream },
    ],
    format,
  });

/** Tools that answer when the test says so. */
function heldTools() {
  const runs: { path: string; end: (output: string) => void; fail: (why?: ToolFailure) => void }[] = [];
  const tools: MediaTools = {
    run: (_, args) =>
      new Promise((resolve, reject) => {
        const fail = (why = new ToolFailure('ffprobe exited 1', '')) => reject(why);
        runs.push({ path: args.at(-1)!, end: (output) => resolve({ output, errors: '' }), fail });
      }),
  };
  return { tools, runs, paths: () => runs.map(({ path }) => path) };
}

describe('stream facts', () => {
  it.each<[string, unknown, number | null]>([
    ['a plain rate', '30000/1001', 30000 / 1001],
    ['an unknown rate', '0/0', null],
    ['half a rate', '30/', null],
    ['no text', 30, null],
  ])('read %s', (_, text, rate) => expect(parseRate(text)).toBe(rate));

  it('leave out what the tool gives no usable value for', () => {
    const output = answerOf(
      { codec_name: 'h264', level: 40, width: 1920, bit_rate: 'N/A', avg_frame_rate: '25/1' },
      { duration: 'N/A' },
    );
    expect(parseStreamProbe('/v/TAKE.MOV', output)).toMatchObject({
      ...{ ext: 'mov', vcodec: 'h264', level: 40, width: 1920, height: null, fps: 25, bitRate: null },
      ...{ acodec: 'aac', durationSec: null, turned: false, rotation: null },
    });
    expect(parseStreamProbe('a.mp3', '{"streams":[{"codec_type":"audio"}]}')).toBeNull();
    expect(parseStreamProbe('a.mp4', 'broken')).toBeNull();
    // A podcast with its cover.
    expect(parseStreamProbe('a.mp3', answerOf({ disposition: { attached_pic: 1 } }))).toBeNull();
  });

  it('never leave HDR to a player, which shows it pale or dark', () => {
    const read = (color_transfer: string) => parseStreamProbe('a.mp4', answerOf({ color_transfer }));
    expect(read('smpte2084')).toMatchObject({ hdr: 'smpte2084', playsOtherwise: true });
    expect(read('bt709')).not.toHaveProperty('playsOtherwise');
  });

  it.each<[unknown, boolean, number | null]>([
    [[{ rotation: '-90' }], true, -90],
    [[{}, { rotation: 'up' }, { rotation: 180 }], true, 180],
    [[{ rotation: null }], true, null],
    [[{ side_data_type: 'other' }], false, null],
    [undefined, false, null],
  ])('see in %j whether the picture is turned', (side_data_list, turned, rotation) => {
    expect(parseStreamProbe('a.mp4', answerOf({ side_data_list }))).toMatchObject({ turned, rotation });
    expect(displayRotation(side_data_list)).toBe(rotation);
  });
});

describe('probes', () => {
  let held = heldTools();
  let streams = createStreamProbe(held.tools);
  let duration = createDurationProbe(held.tools, streams);
  beforeEach(() => {
    held = heldTools();
    streams = createStreamProbe(held.tools);
    duration = createDurationProbe(held.tools, streams);
  });

  it('run no tool for what is no local file', async () => {
    for (const path of ['-version', '/gone.mp4', '', 7])
      expect([await duration(path), await streams.probe(path)]).toEqual([0, null]);
    expect(held.runs).toEqual([]);
  });

  it('let a person who waits pass a folder of videos, and share an answer that is on its way', async () => {
    const videos = Array.from({ length: 5 }, (_, index) => file(`${index}.mp4`));
    const [first, , , , last] = videos;
    const queued = videos.map((path) => duration(path));
    const urgent = [duration(last, { interactive: true }), duration(last, { interactive: true })];
    expect(held.paths()).toEqual([...videos.slice(0, 4), last]);
    const again = duration(first);
    for (const run of [...held.runs]) run.end(answerOf({}, { duration: '12.5' }));
    expect(await Promise.all([...urgent, again])).toEqual([12.5, 12.5, 12.5]);
    expect(held.paths()).toHaveLength(6);
    held.runs[5]!.fail();
    expect(await Promise.all(queued)).toEqual([12.5, 12.5, 12.5, 12.5, 0]);
  });

  it('measure what plays, not a chapter that was cut off with the rest of its recording', async () => {
    const answer = duration(file('clip.mp4'));
    const streams = ['video', 'audio', 'data'].map((codec_type, i) => ({
      codec_type,
      duration: ['3', '3.02', '409'][i],
    }));
    held.runs[0]!.end(JSON.stringify({ streams, format: { duration: '409' } }));
    expect(await answer).toBe(3.02);
  });

  it('take the length of a recording that has none written down from its last picture', async () => {
    const answer = duration(file('screen.webm'));
    held.runs[0]!.end(answerOf({}));
    await expect.poll(() => held.runs.length).toBe(2);
    held.runs[1]!.end('5.947000\n5.981000\n');
    expect(await answer).toBe(5.981);
  });

  it('ask a file once for each of its versions, and ten askers together', async () => {
    const video = file('take.mp4');
    const askers = Array.from({ length: 10 }, () => streams.probe(video));
    await expect.poll(() => held.runs.length).toBe(1);
    held.runs[0]!.end(answerOf({ codec_name: 'h264' }, { duration: '9' }));
    const [facts] = await Promise.all(askers);
    expect([await streams.probe(video), await duration(video)]).toEqual([facts, 9]);
    expect(held.runs).toHaveLength(1);

    file('take.mp4', 'longer');
    const anew = streams.probe(video);
    await expect.poll(() => held.runs.length).toBe(2);
    held.runs[1]!.fail();
    expect(await anew).toBeNull();
    expect(streams.known(video)).toBe(facts);
    const newLength = duration(video);
    await expect.poll(() => held.runs.length).toBe(3);
    held.runs[2]!.end(answerOf({}, { duration: '7' }));
    expect(await newLength).toBe(7);
  });

  it('tell a file that took too long from one that holds no video', async () => {
    const late = noteLateProbes(held.tools);
    const [video, probe] = [file('slow.mp4'), createStreamProbe(late.tools).probe];
    for (const [wasLate, end] of [
      [true, () => held.runs.at(-1)!.fail(new ToolTimeout('ffprobe took longer than 20000 ms', ''))],
      [false, () => held.runs.at(-1)!.end('{"streams":[{"codec_type":"audio"}]}')],
      [true, () => held.runs.at(-1)!.fail(new ToolTimeout('ffprobe took longer than 20000 ms', ''))],
      [false, () => held.runs.at(-1)!.fail()],
    ] as const) {
      const [answer, asked] = [probe(video), held.runs.length];
      await expect.poll(() => held.runs.length).toBe(asked + 1);
      end();
      expect([await answer, late.wasLate(video)]).toEqual([null, wasLate]);
    }
  });
});
