/*
 * Checks on recordings made from a conversation that `findCrosstalk` finds the one overlap and
 * nothing in the hiss. `beforeAll` makes the talk and then two close-ups, which all cases share;
 * each case adds a wide camera with its own hiss. The sound goes through ffmpeg and `listen` to
 * envelopes, then through `cameraLevels` and `weighPart`.
 */
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { scratchFolder } from '../../../tests/drivers/scratchFolder.ts';
import { type Conversation, conversation, recorded } from '../../../tests/fixtures/conversation.ts';
import { levelOf, RATE, writeSound } from '../../../tests/fixtures/realVoices.ts';
import type { ProbedSource } from '../../compose/plan/probeSource.ts';
import { createFfmpeg } from '../../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../protocol/passTimer.ts';
import { cameraLevels } from '../speakers/cameraLevels.ts';
import { weighPart } from '../speakers/castCameras.ts';
import type { Envelope } from '../sync/envelope.ts';
import { listen } from '../sync/listen.ts';
import { findCrosstalk } from './crosstalk.ts';

const PART = { start: 0, end: 60 };
const folder = scratchFolder();
const signal = new AbortController().signal;
const ffmpeg = createFfmpeg({ engineHome: folder, signal, timer: createPassTimer('test') });

let talk: Conversation;
let closeUps: Envelope[];

/**
 * Reads `talk`, so it must not run before that is set. Gains and noise name the file: equal ones
 * would write to the same path.
 */
async function hear(gains: number[], noise: number): Promise<Envelope> {
  const sound = recorded(talk, { startSec: 0, seconds: PART.end, driftPpm: 0, gains, noise });
  const { path } = await writeSound(join(folder, `${gains}-${noise}.wav`), sound);
  const source = { path, media: await ffmpeg.probe(path) } as ProbedSource;
  return (await listen(source, `${path}.raw`, { ffmpeg, signal, onSec() {} })).envelope;
}

beforeAll(async () => {
  // With these sentences both are loud throughout the overlap: the hiss would hide a fainter one.
  talk = await conversation(PART.end, 943);
  closeUps = [await hear([0.9, 0.25], 0.002), await hear([0.12, 0.5], 0.002)];
});

test.each([11, 15, 20])(
  'with a wide camera that hisses %i dB below the talk, only the real overlap is found',
  async (belowDb) => {
    const talkLevels = talk.said.map(({ speaker, start, end }) =>
      levelOf(talk.voices[speaker]!.subarray(start * RATE, end * RATE)),
    );
    const talkLevel = talkLevels.reduce((sum, level) => sum + level) / talkLevels.length;
    // Of even noise, the peak is so many times the level.
    const hiss = Math.sqrt(3) * 0.5 * talkLevel * 10 ** (-belowDb / 20);
    // The wide must be camera 0: `findCrosstalk` takes its loud moments from `levels[0]`, so this
    // hiss decides what passes for quiet. Both voices reach it at 0.5; 20 dB below that, the hiss
    // peaks at √3 * 0.5 * 0.1, about 0.087 of the mean level.
    const envelopes = [await hear([0.5, 0.5], hiss), ...closeUps];
    const files = envelopes.map((_, camera) => ({
      ...{ path: '', camera, segment: 0, atZero: 0, rate: 1, isInStep: true },
      ...PART,
    }));
    const levels = cameraLevels(files, envelopes, PART.end);
    const words = talk.said.map((said) => ({ ...said, text: 'word' }));
    const part = weighPart(PART, words, levels, { faces: [], mouth: () => Number.NaN });

    // The first sentence that starts before the one ahead of it ends: the overlap runs from its
    // start to that end. What is found may be shorter, but reaches less than half a second beyond
    // either side.
    const second = talk.said.findIndex(({ start }, index) => start < (talk.said[index - 1]?.end ?? 0));
    const found = findCrosstalk(part, levels);
    expect(found).toHaveLength(1);
    expect(found[0]!.start).toBeGreaterThan(talk.said[second]!.start - 0.5);
    expect(found[0]!.end).toBeLessThan(talk.said[second - 1]!.end + 0.5);
  },
);
