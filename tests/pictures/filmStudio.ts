/*
 * Turns lines of speech into a video of two hosts. Six stills are made first; then each turn is
 * spoken to a sound file and cut into pieces as long as a frame, and each piece picks the still
 * whose mouth suits its peak. The list of stills and the sound grow side by side, one entry a
 * frame, and ffmpeg joins them at the end.
 */
import { execFile } from 'node:child_process';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import sharp from 'sharp';
import { speak, wavOf } from '../fixtures/speak.ts';
import { drawStudio } from './drawStudio.ts';

const FPS = 25;
/**
 * 640 samples, which are 1280 bytes at two bytes a sample.
 */
const SAMPLES_A_FRAME = 16_000 / FPS;
const VOICES = ['slt', 'rms'] as const;
const MOUTHS = [0, 0.5, 1];

/** Films the two drawn hosts saying these lines in turn; their mouths follow the sound. */
export async function filmStudio(turns: readonly (readonly string[])[], folder: string, path: string) {
  const still = (host: number, mouth: number): string => join(folder, `host-${host}-${mouth}.png`);
  for (const host of [0, 1])
    for (const [mouth, open] of MOUTHS.entries())
      await sharp(Buffer.from(drawStudio([0, 0].with(host, open)))).toFile(still(host, mouth));

  const [sounds, frames]: [Buffer[], string[]] = [[], []];
  for (const [turn, sentences] of turns.entries()) {
    const host = turn % 2;
    await speak(sentences, VOICES[host]!, folder);
    // Skips the 44 bytes of the WAV header. The name is the same for every turn, so it is read
    // before the next `speak`.
    const sound = (await readFile(join(folder, 'speech.wav'))).subarray(44);
    // A rest shorter than a frame is dropped from the sound too, so both stay equally long.
    for (let at = 0; at + SAMPLES_A_FRAME * 2 <= sound.length; at += SAMPLES_A_FRAME * 2) {
      const frame = sound.subarray(at, at + SAMPLES_A_FRAME * 2);
      const peak = Math.max(...Array.from({ length: SAMPLES_A_FRAME }, (_, n) => frame.readInt16LE(n * 2)));
      sounds.push(frame);
      // A peak of 5200 gives 1, the half-open mouth; from 8000 on it stays at 2.
      frames.push(`file '${still(host, Math.min(2, Math.floor(peak / 4000)))}'\nduration ${1 / FPS}`);
    }
  }
  const [list, wav] = [join(folder, 'frames.txt'), join(folder, 'show.wav')];
  await writeFile(list, frames.join('\n'));
  await writeFile(wav, wavOf(Buffer.concat(sounds)));
  // `-safe 0` lets the list name absolute paths.
  await promisify(execFile)('ffmpeg', [
    ...['-v', 'error', '-f', 'concat', '-safe', '0', '-i', list, '-i', wav],
    ...['-r', String(FPS), '-pix_fmt', 'yuv420p', '-preset', 'veryfast', '-ar', '48000', path],
  ]);
}
