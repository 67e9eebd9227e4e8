// The stage playing 1080p with captions, a grade and moving framing, beside a bare <video> of the same size in the
// same window. It may drop 2 % more frames; React may render at caption boundaries, never per frame; and a cut word
// may be neither heard nor seen.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setCut } from '../../shared/cuts/wordEdits.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import { EMPTY_EDITS } from '../../shared/records/words.ts';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { click } from '../drivers/window/editorWindow.ts';
import { openOnStage, setTranscript } from '../drivers/window/stage.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const SECONDS = 10;
const ROUNDS = 3;
/**
 * 25 words, one every 0.4 s, with a gap of 0.1 s after each.
 */
const WORDS = Array.from({ length: SECONDS * 2.5 }, (_, n) => ({
  word: `word${n}`,
  start: n * 0.4,
  end: n * 0.4 + 0.3,
}));
/** The only word with any sound. */
const LOUD = WORDS[5]!;
/**
 * The crop moves 1000 px in 10 s, so it has a new place in every frame. At the end its right edge
 * is at 1100 + 608 = 1708, still inside the 1920.
 */
const keyframes = [0, SECONDS].map((t) => ({ t, x: 100 + t * 100, y: 0 }));
const FRAMING: ReframeTimeline = {
  ...{ version: 1, width: 1920, height: 1080 },
  segments: [{ start: 0, end: SECONDS, layout: 'single', crops: [{ track: 0, w: 608, h: 1080, keyframes }] }],
};

const folder = mkdtempSync(join(tmpdir(), 'tessary-stage-speed-'));
const clip = join(folder, 'clip.mp4');
const picture = await spokenFootage({ seconds: SECONDS, width: 1920, height: 1080, frameRate: 30 });
/**
 * Silent except from 2.0 to 2.3 s, the time of the loud word, so whatever is heard later can only
 * come from that word.
 */
const tone = `aevalsrc='0.8*sin(2*PI*1000*t)*between(t,${LOUD.start},${LOUD.end})':s=48000`;
/**
 * Takes the picture from the footage and the sound from the tone alone, so no speech gets in. The
 * tone has no end of its own, and -t stops it.
 */
const streams = ['-map', '0:v', '-map', '1:a', '-c:v', 'copy', '-t', `${SECONDS}`];
execFileSync('ffmpeg', ['-v', 'error', '-i', picture.path, '-f', 'lavfi', '-i', tone, ...streams, clip]);

const backend = await startBackend();
const { email, password } = await backend.createAccount();
const app = await launchApp({
  env: { LUMVEX_API_ORIGIN: backend.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password },
});

try {
  const { page } = app;
  page.setDefaultTimeout(120_000);
  await page.setViewport({ width: 1920, height: 1080 });
  // React reports every commit to this hook if it is there when the page loads.
  await page.evaluateOnNewDocument(`window.commits = 0;
    window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = { supportsFiber: true, inject: () => 1, onCommitFiberRoot: () => commits++ };`);
  // A script for new documents doesn't touch the page that is already open, so the hook exists
  // only after this reload. It comes before the clicks, which set up the page that is measured.
  await page.reload();
  await click(page, 'Edit');
  await click(page, 'Follow the speaker');
  const stores = await openOnStage(app, clip);
  await setTranscript(stores, WORDS);
  // Writes a finished timeline straight into the store, so the framing is the same in every run. A
  // clip has to be selected by now, as its id is the key.
  await stores.evaluate(({ editor, reframes }, timeline) => {
    const entry = { status: 'ready' as const, timeline, maxPeople: null, punchKey: null };
    reframes.setState({ byClip: { [editor.getState().selectedClipId!]: entry } });
    editor.setState({ speakerTracking: true, trackingMode: 'follow' });
  }, FRAMING);
  for (const name of ['Moody', 'Caption backdrop']) await click(page, name);
  await page.click('[title="Apply the Heavy look"]');
  // Otherwise the pointer would stay on the last button and keep its hover state on the screen.
  await page.mouse.move(0, 0);

  /** Plays once to the end, on the stage or in a bare video that takes its place. */
  const play = (bare: boolean) =>
    stores.evaluate(async ({ editor }, isBare) => {
      // The box is measured before the stage is hidden, because a hidden element has no size. The
      // bare video takes the same source and the same box, and with the stage not displayed only
      // one of the two is painted.
      const stage = document.querySelector<HTMLElement>('[data-stage]')!;
      let video = stage.querySelector('video')!;
      if (isBare) {
        const { x, y, width, height } = stage.getBoundingClientRect();
        video = Object.assign(document.createElement('video'), { src: video.src });
        video.style.cssText = `position:fixed;left:${x}px;top:${y}px;width:${width}px;height:${height}px;object-fit:cover`;
        stage.style.display = 'none';
        document.body.append(video);
      } else editor.getState().setPlayhead(0);
      // Half a second for loading and seeking, so that this work stays out of the counts.
      await new Promise((resolve) => setTimeout(resolve, 500));
      const shown: number[] = [];
      // Such a callback fires once, so it asks for the next frame itself. On a paused video it
      // returns without asking again, which ends the chain.
      const note: VideoFrameRequestCallback = (_, { mediaTime }) => {
        if (video.paused) return;
        shown.push(mediaTime);
        video.requestVideoFrameCallback(note);
      };
      // These totals keep growing, the commits even across rounds, so a run is judged by the
      // difference between after and before.
      const counters = () => {
        const { droppedVideoFrames, totalVideoFrames } = video.getVideoPlaybackQuality();
        return [
          droppedVideoFrames,
          totalVideoFrames,
          (window as unknown as { commits: number }).commits,
        ] as const;
      };
      const before = counters();
      // Registered on play and not earlier: a frame shown while the video is still paused would
      // use up the single call, and nothing would be noted.
      video.addEventListener('play', () => video.requestVideoFrameCallback(note), { once: true });
      // A video that reaches its end fires pause as well, so this one event covers the end of the
      // clip. The listener has to be there before playback starts.
      const ended = new Promise((resolve) => video.addEventListener('pause', resolve, { once: true }));
      if (isBare) await video.play();
      else editor.getState().setPlaying(true);
      // Of 300 frames in all, 3 dropped ones give 1 %.
      await ended;
      const [dropped, total, commits] = counters().map((count, index) => count - before[index]!);
      if (isBare) video.remove();
      // Shows the stage again for the next run, which measures its box or plays on it.
      stage.style.display = '';
      return { droppedPct: (100 * dropped!) / total!, commits: commits!, shown };
    }, bare);

  const rounds: Record<'bare' | 'stage', Awaited<ReturnType<typeof play>>>[] = [];
  // Both ways run in each round, so a slow spell of the machine tends to hit both. The median of
  // three then ignores one outlier.
  for (let round = 0; round < ROUNDS; round++)
    rounds.push({ bare: await play(true), stage: await play(false) });
  const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;
  const dropped = (of: 'bare' | 'stage') => median(rounds.map((round) => round[of].droppedPct)).toFixed(1);
  console.log(
    `dropped frames: ${dropped('stage')} % on the stage, ${dropped('bare')} % bare (at most 2 more)`,
  );
  // Where the page itself paints the grade, a frame that it never hears of is lost too.
  const seen = (of: 'bare' | 'stage') => median(rounds.map((round) => round[of].shown.length));
  console.log(`frames that reached the page: ${seen('stage')} on the stage, ${seen('bare')} bare`);
  const commits = median(rounds.map(({ stage }) => stage.commits));
  // Commits near the 25 words fit rendering at caption boundaries; a render for each frame would
  // bring them near 300.
  console.log(`React commits: ${commits} for ${WORDS.length} words and ${SECONDS * 30} frames`);

  // Taps the sound of the stage's video. An element can be given to createMediaElementSource only
  // once, so this one graph serves both listening runs, and it is built after the frame counts so
  // as not to weigh on them. The processor writes no output, so nothing is audible, but it must be
  // connected to the destination to be called.
  const ears = await page.evaluateHandle(() => {
    const context = new AudioContext();
    const listener = context.createScriptProcessor(4096, 1, 1);
    const heard = { loudMs: 0 };
    // Counts samples above 0.05 and turns them into time: 14,400 at 48 kHz are 300 ms. A sine also
    // passes through zero, so the kept word comes out slightly below its 300 ms.
    listener.onaudioprocess = ({ inputBuffer }) => {
      const loud = inputBuffer.getChannelData(0).filter((sample) => Math.abs(sample) > 0.05).length;
      heard.loudMs += (1000 * loud) / context.sampleRate;
    };
    context
      .createMediaElementSource(document.querySelector('video')!)
      .connect(listener)
      .connect(context.destination);
    return heard;
  });
  // Sets the counter to zero in place, since the audio callback holds on to that very object. In
  // the 0.3 s of the word about nine frames of 30 a second can be seen.
  const playAndListen = async (name: string) => {
    await ears.evaluate((heard) => Object.assign(heard, { loudMs: 0 }));
    const seen = (await play(false)).shown.filter((t) => t >= LOUD.start && t < LOUD.end).length;
    const loudMs = await ears.evaluate((heard) => heard.loudMs);
    console.log(`${name}: ${loudMs.toFixed(0)} ms of it heard, ${seen} frames of it seen`);
  };
  // The kept word comes first as the check on the method: only if it is heard and seen here do
  // zeros after the cut mean anything.
  await playAndListen('a word that is kept');
  // The word is named by its text and start, both taken from the transcript that was set before.
  await stores.evaluate(
    ({ editor }, edits) => editor.getState().setWordEdits(editor.getState().selectedClipId!, edits),
    setCut(EMPTY_EDITS, [{ text: LOUD.word, start: LOUD.start }], true),
  );
  await playAndListen('the same word, cut');
} finally {
  // The app closes first, since it uses both the backend and the clip in the folder.
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true });
}
