import { join } from 'node:path';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { transcribe } from '../../speech/transcribe.ts';
import { findVoices } from '../../voices/findVoices.ts';
import { createVoicePrints } from '../../voices/voicePrints.ts';
import { encodeMasterSound } from '../render/masterSound.ts';
import { analysisScratch, inScratchFolder } from '../scratchFolder.ts';
import type { ShootPlan } from '../shootPlan.ts';
import type { ShootRun } from '../shootRun.ts';

/** What is said, and by which voice, in master seconds. The plan is fresh from syncing: camera 0 is its clock. */
export function hearShoot(run: ShootRun, plan: ShootPlan): Promise<TranscriptWord[]> {
  const { ffmpeg, signal, budget } = run;
  const span = plan.masterSpan;
  run.progress('transcribe', 0);
  return inScratchFolder(analysisScratch(run.workFolder), async (workFolder) => {
    const camera = plan.cameras[0]!;
    const isOneFile = (camera.segments?.length ?? 1) === 1;
    const path = isOneFile ? camera.path : join(workFolder, 'sound.flac');
    if (!isOneFile) {
      const encoding = ['-ac', '1', '-ar', '16000', '-compression_level', '0'];
      await encodeMasterSound(run, plan, { stretches: [{ ...span, at: 0 }], output: path, encoding, signal });
    }
    const sound = { path, stream: (await ffmpeg.probe(path)).audio?.index ?? 0, span };
    const prints = createVoicePrints(span);
    const words = await transcribe(sound, {
      ...{ ffmpeg, signal, workFolder, threads: budget.threads },
      onSamples: prints.take,
      onProgress: (heard) => run.progress('transcribe', heard),
    });
    return findVoices(words, prints, span.start);
  });
}
