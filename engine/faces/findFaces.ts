import { seekArgs } from '../../shared/media/seekArgs.ts';
import { type Ffmpeg, fileUrl } from '../ffmpeg/ffmpeg.ts';
import type { VideoFacts } from '../ffmpeg/mediaFacts.ts';
import type { DetectorKind, Face } from './detector.ts';
import { createDetectorPool } from './detectorPool.ts';
import { frameRuns, selectFrames } from './pickFrames.ts';

export interface SeenFaces {
  /** Seconds of the file. */
  t: number;
  faces: Face[];
}

export interface FindFacesOptions {
  ffmpeg: Ffmpeg;
  /** The file's video stream, as the probe tells it. */
  video: VideoFacts;
  threads: number;
  /** Default: "accurate" for a few pictures, "fast" for many. */
  kind?: DetectorKind;
  /** The fraction of the pictures that were looked at. */
  onProgress?: (done: number) => void;
}

/** Enough for a face that fills a twentieth of the frame. */
const LONG_SIDE = 640;
const FEW_PICTURES = 60;

/** Faces in the frames at these times, in order of time; a time after the last frame has no entry. */
export async function findFaces(
  path: string,
  times: readonly number[],
  { ffmpeg, video, threads, kind, onProgress }: FindFacesOptions,
): Promise<SeenFaces[]> {
  if (times.length === 0) return [];
  const displayWidth = video.width * video.pixelAspect;
  const scale = Math.min(1, LONG_SIDE / Math.max(displayWidth, video.height));
  const width = Math.max(2, Math.round(displayWidth * scale));
  const height = Math.max(2, Math.round(video.height * scale));
  const size = width * height * 3;

  const chosen = kind ?? (times.length > FEW_PICTURES ? 'fast' : 'accurate');
  const detectors = await createDetectorPool(chosen, Math.min(threads, Math.ceil(times.length / 4)));
  const seen: SeenFaces[] = [];
  const looking = new Set<Promise<void>>();
  try {
    for (const run of frameRuns([...times].sort((a, b) => a - b))) {
      let frame = new Uint8Array(size);
      let filled = 0;
      let index = 0;
      const look = (data: Uint8Array): void => {
        const t = run.times[index];
        index += 1;
        if (t === undefined) return;
        const task = detectors.detect({ width, height, data }).then((faces) => {
          seen.push({ t, faces });
          onProgress?.(seen.length / times.length);
          looking.delete(task);
        });
        // Awaited below; until then a failure must not count as unhandled.
        task.catch(() => {});
        looking.add(task);
      };
      const filter = `select='${selectFrames(run)}',scale=${width}:${height}:flags=area,setsar=1`;
      const last = run.times.at(-1) ?? run.startSec;
      const part = [...seekArgs(run.startSec), '-t', String(last - run.startSec + 1)];
      const form = ['-vsync', 'passthrough', '-pix_fmt', 'rgb24', '-f', 'rawvideo', 'pipe:1'];
      // Filters that were built anew for another size would count their pictures from 0 again.
      if (!video.turned) part.push('-reinit_filter', '0');
      await ffmpeg.run([...part, '-i', fileUrl(path), '-map', `0:${video.index}`, '-vf', filter, ...form], {
        onData: async (chunk) => {
          for (let at = 0; at < chunk.length; ) {
            const part = chunk.subarray(at, at + size - filled);
            frame.set(part, filled);
            filled += part.length;
            at += part.length;
            if (filled < size) break;
            look(frame);
            frame = new Uint8Array(size);
            filled = 0;
          }
          while (looking.size > threads * 2) await Promise.race(looking);
        },
      });
    }
    await Promise.all(looking);
  } finally {
    detectors.close();
  }
  return seen.sort((a, b) => a.t - b.t);
}
