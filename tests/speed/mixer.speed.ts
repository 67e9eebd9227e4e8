// The mixer in the real window, on saved plans: how far four playing cameras drift, how soon a switch shows, and what
// a frame of the dock costs with two hours and 1,000 shots. `TESSARY_SPEED_PLAY_SEC=300` plays for five minutes.
import { execFileSync } from 'node:child_process';
import { statSync } from 'node:fs';
import { basename } from 'node:path';
import { footageSignature } from '../../shared/multicam/footage.ts';
import { saveShoot } from '../drivers/records/savedShoot.ts';
import { pointOn } from '../drivers/window/editedClip.ts';
import { click, pressKeys } from '../drivers/window/editorWindow.ts';
import { type ExportWindow, openExportWindow } from '../drivers/window/exportWindow.ts';
import {
  FRAMES,
  frameCosts,
  percentile,
  perform,
  RULER,
  report,
  whileDragging,
} from '../drivers/window/frameCosts.ts';
import { camerasLoaded, dropRig } from '../drivers/window/mixerWindow.ts';

const PLAY_SEC = Number(process.env.TESSARY_SPEED_PLAY_SEC ?? 30);
/**
 * Readings above this are counted and listed by place; they don't fail the run.
 */
const DRIFT_LIMIT_SEC = 0.08;
/** The fourth camera records nothing in this stretch of the master. */
const GAP = { start: 10, end: 14 };

const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-y', ...args]);

interface CameraFile {
  /** File time = master time + `offsetSec`. */
  offsetSec: number;
  /**
   * Measured in file time, so a file covers the master from `-offsetSec` to `durationSec -
   * offsetSec`: 10.5 s at an offset of 0.5 covers -0.5 to 10.
   */
  durationSec: number;
}

/** Makes the cameras' files and their finished plan, and opens them in the mixer. */
async function openShoot(
  desk: ExportWindow,
  picture: string,
  lengthSec: number,
  shotCount: number,
): Promise<CameraFile[][]> {
  // The first three cameras outlast the master: even at an offset of 2.71 a file ends 1.29 s after
  // it. The fourth has two files, one that ends where the gap starts and one whose first frame
  // lies at the gap's end, since 14 - 14 = 0.
  const files = [
    ...[0, 1.3, 2.71].map((offsetSec) => [{ offsetSec, durationSec: lengthSec + 4 }]),
    [
      { offsetSec: 0.5, durationSec: GAP.start + 0.5 },
      { offsetSec: -GAP.end, durationSec: lengthSec - GAP.end + 4 },
    ],
  ];
  // Only these eight seconds are encoded. Every camera file is a loop of them with copied streams,
  // which keeps two hours of footage cheap to make.
  const seed = desk.at('seed.mp4');
  const sources = [`testsrc2=${picture}`, 'sine'].flatMap((source) => ['-f', 'lavfi', '-i', source]);
  ffmpeg(
    ...sources,
    '-t',
    '8',
    '-pix_fmt',
    'yuv420p',
    '-preset',
    'veryfast',
    '-g',
    '60',
    '-b:a',
    '16k',
    seed,
  );
  const cameras = files.map((parts, camera) => {
    const segments = parts.map((part, index) => {
      const path = desk.at(`camera-${camera + 1}-${index + 1}.mp4`);
      // The loop is endless, so `-t` is what ends the file.
      ffmpeg('-stream_loop', '-1', '-i', seed, '-t', String(part.durationSec), '-c', 'copy', path);
      // Has to follow the ffmpeg call, because `statSync` reads the finished file.
      const signature = footageSignature({ ...statSync(path), name: basename(path) });
      return { ...part, path, signature, driftPpm: 0, syncConfidence: 1, placedBy: 'audio' as const };
    });
    return { ...segments[0]!, id: `cam${camera}`, role: 'closeup' as const, proxyPath: null, segments };
  });
  // 7,200 s in 1,000 shots makes 7.2 s each; the playing test asks for shots of 2 s.
  const shotSec = lengthSec / shotCount;
  const rig = cameras.map(({ segments }) => segments.map(({ path }) => path));
  // The plan is saved before the rig is dropped, so that it is there when the mixer opens these
  // paths. Its shots take turns between the first three cameras and never use the fourth.
  saveShoot(rig, desk.app().userData, {
    cameras,
    masterSpan: { start: 0, end: lengthSec },
    shots: Array.from({ length: shotCount }, (_, i) => ({
      ...{ start: i * shotSec, end: (i + 1) * shotSec },
      ...{ camera: i % 3, reason: i % 5 ? 'auto' : 'crosstalk' },
    })),
    words: Array.from({ length: lengthSec * 2.5 }, (_, i) => ({
      text: 'word',
      start: i * 0.4,
      end: i * 0.4 + 0.3,
    })),
  });
  await desk.app().page.setViewport({ width: 1920, height: 1080 });
  await dropRig(desk, rig);
  await camerasLoaded(desk.app().page);
  return files;
}

/** Runs in the page: watches every frame while the mixer plays, and presses a camera's key once a second. */
async function watch(files: CameraFile[][], playSec: number, gap: typeof GAP) {
  const feeds = [...document.querySelectorAll<HTMLElement>('[data-camera]')];
  // The code relies on the order of the elements: the index of a feed is the camera's index in
  // `files`, and the index of a video in it is that of the file.
  const videos = feeds.map((feed) => [...feed.querySelectorAll('video')]);
  const seen = {
    drifts: [] as { camera: number; masterSec: number; sec: number }[],
    switchFrames: [] as number[],
    reloads: 0,
    stalledFrames: 0,
    gapFaults: 0,
  };
  // `loadstart` doesn't bubble, hence the capture. Loads before this point aren't counted.
  document.addEventListener('loadstart', () => seen.reloads++, true);
  let pressed: { camera: number; frames: number } | null = null;
  let nextPressSec = 1;
  // The first camera's video is the clock. Its offset is 0, so its file time is the master time.
  for (let masterSec = 0; masterSec < playSec; masterSec = videos[0]![0]!.currentTime) {
    // The slot that isn't fully transparent, or -1 when the camera shows nothing.
    const shown = videos.map((slots) => slots.findIndex((video) => video.style.opacity !== '0'));
    // Camera 0 is the reference and can't drift from itself, and at 0 nothing has played yet. For
    // the second camera, a file time of 6.33 at master 5.00 gives |6.33 - 1.3 - 5| = 0.03 s.
    for (const [camera, slot] of shown.entries())
      if (camera > 0 && slot >= 0 && masterSec > 0)
        seen.drifts.push({
          camera,
          masterSec,
          sec: Math.abs(videos[camera]![slot]!.currentTime - files[camera]![slot]!.offsetSec - masterSec),
        });
    // A tenth of a second at either end is left out, so the check runs from 10.1 to 13.9 s and the
    // change itself is no fault.
    const isInGap = masterSec > gap.start + 0.1 && masterSec < gap.end - 0.1;
    if (isInGap && (shown[3] !== -1 || videos[3]!.some((video) => !video.muted || !video.paused)))
      seen.gapFaults++;

    const live = feeds.findIndex((feed) => 'live' in feed.dataset);
    // Below 2 the element has no data for its current position, so this frame has no new picture.
    if (videos[live]![0]!.readyState < 2) seen.stalledFrames++;
    // The count goes up only while the pressed camera isn't live yet: a switch seen on the next
    // frame is recorded as 1. One that never shows is given up and recorded as 31, so it stands
    // out as the slowest.
    if (pressed && (live === pressed.camera || ++pressed.frames > 30)) {
      seen.switchFrames.push(pressed.frames);
      pressed = null;
    } else if (!pressed && masterSec >= nextPressSec) {
      // The next press falls 0.3 s after a whole second, for example at 2.3 after one at 1.0. That
      // keeps it off the plan's own cuts, which lie on even seconds here.
      nextPressSec = Math.floor(masterSec) + 1.3;
      // One of the first three cameras and never the live one, so each press must cause a visible
      // change. The keys count from 1: after camera index 2 comes index 0, key 1.
      pressed = { camera: (live + 1) % 3, frames: 1 };
      document.body.dispatchEvent(
        new KeyboardEvent('keydown', { key: String(pressed.camera + 1), bubbles: true }),
      );
    }
    // Makes one pass of the loop per drawn frame, which is what lets the counters stand for
    // frames.
    await new Promise(requestAnimationFrame);
  }
  return seen;
}

async function measurePlaying(desk: ExportWindow): Promise<void> {
  const { page } = desk.app();
  // Rounded up to an even number, so that shots of 2 s divide it exactly: 31 s of play gives 42.
  // The ten seconds on top keep the recording from ending while it is watched.
  const lengthSec = 2 * Math.ceil(PLAY_SEC / 2) + 10;
  const files = await openShoot(desk, 's=1280x720:r=30', lengthSec, lengthSec / 2);
  await click(page, 'Play');
  // Started without waiting for it: one call into the page may not last for minutes.
  await page.evaluate(
    `void (${watch})(${JSON.stringify([files, PLAY_SEC, GAP]).slice(1, -1)}).then((seen) => (window.seen = seen))`,
  );
  // `window.seen` is set only when the watch is over, so its presence is the signal. Each poll is
  // a short call of its own.
  for (let done = false; !done; done = await page.evaluate(() => 'seen' in window))
    await new Promise((resolve) => setTimeout(resolve, 1000));
  const { drifts, switchFrames, ...faults } = (await page.evaluate('seen')) as Awaited<
    ReturnType<typeof watch>
  >;
  const [median, high, worst] = [0.5, 0.99, 1].map((share) =>
    percentile(
      drifts.map(({ sec }) => sec),
      share,
    ).toFixed(3),
  );
  const over = drifts.filter(({ sec }) => sec > DRIFT_LIMIT_SEC);
  // Readings come with every frame, so the set folds those of one camera within one second into a
  // single place.
  const places = new Set(
    over.map(({ camera, masterSec }) => `camera ${camera + 1} at ${Math.floor(masterSec)} s`),
  );
  console.log(`drift over ${PLAY_SEC} s: median ${median} s, 99th percentile ${high} s, worst ${worst} s`);
  console.log(`readings more than ${DRIFT_LIMIT_SEC} s off: ${over.length} of ${drifts.length}`, ...places);
  console.log(
    `${switchFrames.length} switches: the slowest showed in frame ${Math.max(...switchFrames)} (at most 2)`,
  );
  console.log(
    `reloads ${faults.reloads}, frames without a fresh picture ${faults.stalledFrames}, frames with picture or sound in the gap ${faults.gapFaults}`,
  );
}

async function measureDock(desk: ExportWindow): Promise<void> {
  const { page } = desk.app();
  await openShoot(desk, 's=160x90:r=2', 7200, 1000);
  const at = await pointOn(page, RULER);
  report('scrub, all in view', await whileDragging(page, RULER, [-800, 800], frameCosts));
  report('drag the trim, all in view', await whileDragging(page, '[data-edge=out]', [-800, -20], frameCosts));
  report('zoom in and out', await frameCosts(page, { frames: FRAMES - 1, at, wheel: 30 }));
  // Outside the reported figures: it only changes the zoom for the next drag. With everything in
  // view, 1,000 shots across 1,920 px get less than 2 px each, too little to drag a cut by 8.
  await page.evaluate(perform, { frames: 16, at, wheel: 99 });
  report('drag a cut', await whileDragging(page, '[aria-label^="Cut at"]', [-8, 8], frameCosts));
  await pressKeys(page, 'Space');
  report('play', await frameCosts(page, { frames: FRAMES }));
}

// Each measurement gets a window of its own, one after the other, so neither inherits the state or
// the load of the other.
for (const measure of [measurePlaying, measureDock]) {
  const desk = await openExportWindow();
  try {
    desk.app().page.setDefaultTimeout(120_000);
    await measure(desk);
  } finally {
    await desk[Symbol.asyncDispose]();
  }
}
