/*
 * Runs the real engine twice on one talk, once with the punctuation in the words' text and once
 * with it in fields beside the text, and expects the same highlights. The recording is a plain
 * coloured picture without sound, so the transcript in the job is all that the engine can go by.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { bareWord } from '../../shared/caption/bareWord.ts';
import { markAfter, punctuationOf } from '../../shared/caption/punctuation.ts';
import type { ClipsAnalysis } from '../../shared/records/renderJob.ts';
import { startEngine } from '../../tests/drivers/engineProgram.ts';
import { saidWords } from '../../tests/drivers/records/saidWords.ts';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';

const TALK = `We talked about the weather for a while, which is what everybody does. What was the biggest mistake you
  ever made? I hired forty people in three months. By the end of the year, we had lost two million dollars. Nobody
  knew what to do on Monday morning. People think that courage is a feeling. It is a decision that you make every day.
  Then we had lunch and went home.`;

const folder = scratchFolder();

test('words whose marks stand beside their text give clips of whole sentences, and come back as they were', async () => {
  // Without pauses, so that only the marks tell where a sentence ends.
  const said = saidWords(TALK, { pauseSec: 0 });
  // Moves each mark out of the text into its own fields, and keeps the times as they are.
  const handed = said.map((word) => ({
    ...{ ...word, text: bareWord(word.text) },
    ...punctuationOf({ punctuation: markAfter(word.text) }),
  }));
  const input = join(folder, 'episode.mp4');
  // One second more than the last word, so that the whole talk lies inside the recording.
  const length = String(said.at(-1)!.end + 1);
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'color=s=64x36:r=5', '-t', length, input]);
  // Both runs share one folder and one job file, so a run must end before the next begins.
  const find = async (words: readonly object[]): Promise<ClipsAnalysis> => {
    writeFileSync(join(folder, 'job.json'), JSON.stringify({ mode: 'clips', input, words }));
    const args = ['--job', join(folder, 'job.json'), '--pass', 'all', '--workdir', folder];
    const { ended, lines, stderr } = await startEngine(args);
    await ended;
    // If the engine gave no output, its error text is used as the path, so that the failed read
    // shows it.
    return JSON.parse(readFileSync(lines.at(-1)?.outputs?.[0] ?? stderr(), 'utf8'));
  };

  const found = await find(handed);
  expect(found.words).toEqual(handed);
  expect(found.highlights).toEqual((await find(said)).highlights);
  // Two empty lists would be equal too, so the comparison above proves something only if there are
  // clips.
  expect(found.highlights.length).toBeGreaterThan(0);
});
