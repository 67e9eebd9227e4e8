import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { withMark } from '../../shared/caption/punctuation.ts';
import { isClipsWord } from '../../shared/clips/isClipsWord.ts';
import type { Cues } from '../../shared/records/speech.ts';
import { findFalseStarts } from '../cues/falseStarts.ts';
import { findMoments } from '../cues/moments.ts';
import { type Pass, PassError } from '../protocol/pass.ts';

/** Pass "cues": where a transcript has false starts, and where it is worth a closer look. */
export const findCues: Pass = async ({ job, workFolder }) => {
  const { words } = job;
  // A word left out would move all places after it.
  if (!Array.isArray(words) || !words.every(isClipsWord))
    throw new PassError('probe', 'The job of this run holds no transcript.');
  const said = words.map(withMark);
  const cues: Cues = { falseStarts: findFalseStarts(said), moments: findMoments(said) };
  const file = join(workFolder, 'cues.json');
  await writeFile(file, JSON.stringify(cues));
  return { outputs: [file] };
};
