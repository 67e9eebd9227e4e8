import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { scratchFolder } from '../drivers/scratchFolder.ts';
import { launchHearing } from '../drivers/window/editedClip.ts';

const folder = scratchFolder();

/** Runs in the page: plays what the screen shows, and answers the loudest tone in Hz once the sound has come. */
async function heardTone(): Promise<number> {
  const context = new AudioContext();
  const analyser = new AnalyserNode(context);
  const levels = new Uint8Array(analyser.frequencyBinCount);
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, 100));
    const video = document.querySelector<HTMLVideoElement>('[data-monitor] video, [data-stage] video');
    if (!video || video.readyState < 4) continue;
    await video.play().catch(() => {});
    const { captureStream } = video as HTMLVideoElement & { captureStream?: () => MediaStream };
    const stream = captureStream!.call(video);
    if (stream.getAudioTracks().length === 0) continue;
    const source = context.createMediaStreamSource(stream);
    source.connect(analyser);
    await new Promise((resolve) => setTimeout(resolve, 500));
    analyser.getByteFrequencyData(levels);
    source.disconnect();
    const loudest = Math.max(...levels);
    if (loudest > 100) return (levels.indexOf(loudest) * context.sampleRate) / analyser.fftSize;
  }
}

test('of two sound tracks one hears the first, as the video will have it, whichever is marked as default', async () => {
  const path = join(folder, 'shoot', 'two microphones.mp4');
  mkdirSync(join(folder, 'shoot'));
  execFileSync('ffmpeg', [
    ...['-v', 'error', '-f', 'lavfi', '-i', 'color=gray:s=160x90:r=10'],
    ...['-f', 'lavfi', '-i', 'sine=500:r=48000', '-f', 'lavfi', '-i', 'sine=2000:r=48000', '-t', '20'],
    ...['-map', '0', '-map', '1', '-map', '2', '-disposition:a:0', '0', '-disposition:a:1', 'default', path],
  ]);
  const { app, close } = await launchHearing([], '');
  onTestFinished(close);
  for (const [opener, target, dropped] of [
    ['Edit', '::-p-text(Drop a folder)', join(folder, 'shoot')],
    ['One clip', '::-p-text(Drop a clip)', path],
    ['Clips', 'button[title^="Drop files here"]', path],
  ] as const) {
    await (await app.page.waitForSelector(`button::-p-text(${opener})`))!.click();
    await app.drop(target, dropped);
    // The file itself plays until its copy is there.
    await expect.poll(() => app.page.evaluate(heardTone)).toBeCloseTo(500, -2);
  }
});
