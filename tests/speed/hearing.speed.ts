import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import { transcribe } from '../../engine/speech/transcribe.ts';
import { wordErrorRate } from '../drivers/wordErrorRate.ts';
import { INTERVIEW } from '../fixtures/interview.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const signal = new AbortController().signal;
const ffmpeg = createFfmpeg({ engineHome: '/nowhere', signal, timer: createPassTimer('speed') });
const { path, durationSec } = await spokenFootage({
  sentences: INTERVIEW,
  width: 320,
  height: 180,
  frameRate: 5,
});
const { audio } = await ffmpeg.probe(path);
const workFolder = mkdtempSync(join(tmpdir(), 'lumvex-speed-'));

let alone = 0;
for (const threads of [1, Math.max(2, availableParallelism() - 2)]) {
  const startedAt = performance.now();
  const sound = { path, stream: audio!.index, span: { start: 0, end: durationSec } };
  const words = await transcribe(sound, { ffmpeg, signal, threads, workFolder });
  const seconds = (performance.now() - startedAt) / 1000;
  alone ||= seconds;
  const wrong = wordErrorRate(INTERVIEW.join(' '), words.map(({ text }) => text).join(' '));
  console.log(
    `${threads} thread(s): ${(durationSec / seconds).toFixed(1)} times as fast as speech, ` +
      `${(alone / seconds).toFixed(1)} times as fast as one; ${(wrong * 100).toFixed(1)} % of the words wrong`,
  );
}
rmSync(workFolder, { recursive: true });
