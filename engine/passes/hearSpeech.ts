import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isNum, isRec, isStr } from '../../shared/general/typeGuards.ts';
import type { HeardSpeech, TranscribeJob } from '../../shared/records/speech.ts';
import { writeTitle } from '../../shared/titles/writeTitle.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { type Pass, PassError } from '../protocol/pass.ts';
import { transcribe } from '../speech/transcribe.ts';
import { findVoices } from '../voices/findVoices.ts';
import { createVoicePrints } from '../voices/voicePrints.ts';

function readJob({ input, maxSec, voices, fillers }: Record<string, unknown>): TranscribeJob {
  if (!isStr(input) || !input) throw new PassError('probe', 'The job of this run names no recording.');
  const { min, max } = isRec(voices) ? voices : {};
  return {
    input,
    ...(isNum(maxSec) && { maxSec }),
    ...(isNum(min) && isNum(max) && { voices: { min, max } }),
    ...(fillers === true && { fillers }),
  };
}

/** Pass "transcribe": what is said in a recording, by whom, and a title for it. */
export const hearSpeech: Pass = async (context) => {
  const { emit, signal, budget, workFolder } = context;
  const { input, maxSec = Number.POSITIVE_INFINITY, voices, fillers = false } = readJob(context.job);
  const ffmpeg = createFfmpeg(context);
  emit.stage('probe', 0.01, 'reading the recording');
  const { durationSec, audio } = await ffmpeg.probe(input);
  if (!audio) throw new PassError('audio', 'This recording has no sound.');
  const sound = { path: input, stream: audio.index, span: { start: 0, end: Math.min(durationSec, maxSec) } };

  emit.stage('transcribe', 0.05, "listening to what's said");
  const prints = voices && createVoicePrints(sound.span);
  const said = await transcribe(sound, {
    ffmpeg,
    signal,
    threads: budget.threads,
    workFolder,
    fillers,
    onSamples: prints?.take,
    onProgress: (heard) => emit.stage('transcribe', 0.05 + 0.9 * heard, "listening to what's said"),
  });
  const heard: HeardSpeech = {
    words: prints ? findVoices(said, prints, sound.span.start, voices) : said,
    title: writeTitle(said),
  };
  const file = join(workFolder, 'speech.json');
  await writeFile(file, JSON.stringify(heard));
  return { outputs: [file] };
};
