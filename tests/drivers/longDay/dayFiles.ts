/*
 * Builds real and deliberately bad media files in one folder and answers their paths, grouped by
 * use. Fixtures are copied in under new names, ffmpeg cuts or generates others, and small broken
 * ones are written by hand. Order matters: the talks are cut from the camera copies, and the
 * broken video from the finished interview.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { INTERVIEW } from '../../fixtures/interview.ts';
import { makeShoot } from '../../fixtures/shoot.ts';
import { type FootageOptions, spokenFootage } from '../../fixtures/spokenFootage.ts';

/**
 * Waits for ffmpeg to end and throws when it fails, so a missing file shows here and not in a
 * later step. Existing outputs are overwritten.
 */
const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-y', ...args]);

/** Fills a folder with what a person might drop on the window or choose in a dialog. */
export async function makeDayFiles(folder: string) {
  const at = (...names: string[]) => join(folder, ...names);
  // Must come first, as copying and writing don't create folders. Nothing is ever put into `empty`
  // here.
  for (const name of ['batch', 'empty', 'shoot', 'saved']) mkdirSync(at(name), { recursive: true });
  const copy = (from: string, name: string): string => {
    copyFileSync(from, at(name));
    return at(name);
  };
  const write = (name: string, content: string | Buffer): string => {
    writeFileSync(at(name), content);
    return at(name);
  };
  // The caller's options come last and win: the portrait film replaces 320 by 180 with 180 by 320.
  const film = async (name: string, options: FootageOptions) =>
    copy((await spokenFootage({ width: 320, height: 180, frameRate: 10, ...options })).path, name);

  const shoot = await makeShoot({ seconds: 30, height: 180 });
  const cameras = shoot.rig.flat().map((path, index) => copy(path, `shoot/camera ${index + 1}.mp4`));
  /** Real people with real voices. */
  const excerpt = (name: string, camera: number, fromSec: number): string => {
    // Seeks before the input and takes five seconds: from 11, that is 11 to 16 of the 30 that were
    // asked for.
    ffmpeg('-ss', String(fromSec), '-i', cameras[camera]!, '-t', '5', '-r', '10', at(name));
    return at(name);
  };
  const talks = [
    excerpt('batch/two people.mp4', 0, 1),
    excerpt("batch/Anna's 100% – ü.mov", 1, 11),
    await film('batch/portrait.mp4', {
      sentences: INTERVIEW.slice(0, 1),
      ...{ width: 180, height: 320, rotation: 90, variableRate: true },
    }),
  ];
  const interview = await film('interview.mp4', { sentences: INTERVIEW.slice(0, 14) });

  const [picture, music] = [at('logo.png'), at('music.wav')];
  ffmpeg('-f', 'lavfi', '-i', 'testsrc=s=64x48', '-frames:v', '1', picture);
  ffmpeg('-f', 'lavfi', '-i', 'sine=d=3', music);
  const font = createRequire(import.meta.url).resolve(
    '@expo-google-fonts/anton/400Regular/Anton_400Regular.ttf',
  );

  // The interview stands twice among the recordings, so an even pick takes it two times in three.
  return {
    talks,
    recordings: [interview, interview, cameras[0]!],
    cameras,
    awkward: [
      await film('no sound.mp4', { sound: false, seconds: 3 }),
      await film('silence.mkv', { seconds: 3, extension: 'mkv' }),
      await film('a blink.mp4', { seconds: 0.2 }),
      write('broken.mp4', readFileSync(interview).subarray(0, 20_000)),
      write('nothing.mp4', ''),
      write('notes.txt', 'No video.'),
      music,
      picture,
      at('empty'),
    ],
    batchFolder: at('batch'),
    /** Where exports and projects go. */
    savedFolder: at('saved'),
    /** For each kind of dialog a file that works, and one that only has the name of one. */
    pictures: [picture, write('broken.png', 'No picture.')],
    sounds: [music, write('broken.mp3', 'No sound.')],
    fonts: [copy(font, 'Own font.ttf'), write('broken.ttf', 'No font.')],
    brokenProject: write('broken.tessary', '{"version":'),
  };
}

export type DayFiles = Awaited<ReturnType<typeof makeDayFiles>>;
