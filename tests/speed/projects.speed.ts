// Large projects in the real window: how long one takes to open, and how long its autosave holds the page's thread.
// Then a thousand saves by a process that is killed again and again.

import { execFileSync } from 'node:child_process';
import { linkSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { killDuringSaves } from '../drivers/killedSaves.ts';
import { highlightOf } from '../drivers/records/highlightOf.ts';
import { fileOf, withValue } from '../drivers/records/projectDrafts.ts';

/**
 * Used as divisors in the printed line only; a slower run doesn't fail.
 */
const [OPEN_MS, HOLD_MS] = [1000, 50];
/**
 * Fits the 40,000 words of the long projects, which at 0.35 s each last exactly 14,000 s.
 */
const HOURS_SEC = 14_000;

const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));
/**
 * One tiny grey frame a second, so that even the long video has only 14,000 frames to encode.
 */
const videoOf = (sec: number): string => {
  const path = join(folder, `${sec}.mp4`);
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-f',
    'lavfi',
    '-i',
    `color=gray:s=64x36:r=1:d=${sec}`,
    '-pix_fmt',
    'yuv420p',
    path,
  ]);
  return path;
};
const [short, long] = [videoOf(60), videoOf(HOURS_SEC)];
/**
 * Whole hundredths are divided at the end, so that times don't gather rounding errors: word 3
 * starts at 105 / 100 = 1.05. Every eleventh word, from the first on, ends in a full stop.
 */
const wordsOf = (count: number, key: 'word' | 'text') =>
  Array.from({ length: count }, (_, at) => ({
    [key]: `word${at % 900}${at % 11 ? '' : '.'}`,
    start: (at * 35) / 100,
    end: (at * 35 + 30) / 100,
    speaker: 0,
    speakerConf: 0.93,
  }));

function queueOf(clips: number, video: string, durationSec: number, words: number) {
  const media = Array.from({ length: clips }, (_, at) => {
    const name = `${durationSec}-${at}.mp4`;
    // Hard links give every clip a path of its own without copying the video. The duration in the
    // name keeps the projects apart, as linking to a name that exists throws.
    linkSync(video, join(folder, name));
    return { id: `m${at + 1}`, path: join(folder, name), name, rel: null, size: 0, mtimeMs: 0, hash: null };
  });
  // One object in memory for all clips, but JSON writes it out for each: 500 clips of 150 words
  // put 75,000 words in the file.
  const preview = { words: wordsOf(words, 'word'), title: 'Title', paid: null };
  const queue = media.map(({ id, name }) => ({ mediaId: id, name, durationSec }));
  return { ...fileOf('edit'), media, edit: { sectionVersion: 1, queue, previews: queue.map(() => preview) } };
}

/**
 * The last one runs from 11,600 to 11,645 s, still within the recording.
 */
const highlights = Array.from({ length: 30 }, (_, at) => highlightOf(`h${at}`, at * 400, at * 400 + 45));
const clipsProject = withValue(
  withValue(fileOf('clips', long), 'clips.project.words', wordsOf(40_000, 'text')),
  'clips.project.highlights',
  highlights,
);
/**
 * Each key is also the file's name and the title that the page is expected to show. The order
 * counts: the last entry opens the same content as the one before it, under another path.
 */
const PROJECTS = {
  'Edit, 500 clips of 150 words': queueOf(500, short, 60, 150),
  'Edit, four hours': queueOf(1, long, HOURS_SEC, 40_000),
  'Clips, four hours': clipsProject,
  'Clips, over its own record': clipsProject,
};

const backend = await startBackend();
const { email, password } = await backend.createAccount();
const app = await launchApp({
  env: { LUMVEX_API_ORIGIN: backend.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password },
});
try {
  const { page } = app;
  for (const [name, project] of Object.entries(PROJECTS)) {
    const path = join(folder, `${name}.tessary`);
    writeFileSync(path, JSON.stringify(project));
    await page.waitForSelector('header h1');
    const startedAt = performance.now();
    await app.drop('header h1', path);
    await page.waitForFunction((title) => document.title.startsWith(title), {}, name);
    // A frame callback runs before its frame is painted, so the timeout inside it marks a moment
    // when the project has been drawn.
    await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
    const openMs = performance.now() - startedAt;

    // The change that sets off the autosave.
    await page.click('button::-p-text(Moody)');
    // From a second after the change, when it has been drawn, until its autosave is over: in Clips that waits for framings.
    const holdMs = await page.evaluate(async () => {
      await new Promise((drawn) => setTimeout(drawn, 1200));
      let longest = 0;
      // For 8 s the loop asks for a turn of the event loop again and again. The longest gap
      // between two turns is how long something else held the thread, plus the timer's own few
      // milliseconds.
      for (let last = performance.now(), end = last + 8000; last < end; last = performance.now()) {
        await new Promise((turn) => setTimeout(turn));
        longest = Math.max(longest, performance.now() - last);
      }
      return longest;
    });
    // The file is read back from the disk: an owner that is no longer null is taken as the sign
    // that the app has written it.
    const isSaved = JSON.parse(readFileSync(path, 'utf8')).owner !== null;
    console.log(
      `${name}: opens in ${openMs.toFixed(0)} ms (${(openMs / OPEN_MS).toFixed(2)} of a second); ` +
        `${isSaved ? 'its autosave' : 'NO autosave'} holds the page for ${holdMs.toFixed(0)} ms (${(holdMs / HOLD_MS).toFixed(2)} of ${HOLD_MS})`,
    );
  }
} finally {
  // The app goes first, while its backend and project files still exist.
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true });
}

/**
 * Runs once the window is closed, so the saves don't compete with it, and only if nothing above
 * threw.
 */
const { kills, midWrite, losses, leftOver } = await killDuringSaves(1000);
console.log(
  `1,000 saves, ${kills} kills, ${midWrite} of them in a write: ${losses.length} losses ${losses}, ${leftOver.length} files left`,
);
