import type { ProbedSource } from '../compose/plan/probeSource.ts';
import type { Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import { type FrameRange, readSamples, type Sample } from '../scan/readSamples.ts';
import { samplingOf } from '../scan/sampling.ts';

/** Video can only be decoded forwards, so it is read in blocks. One of this length holds about 50 MB. */
const BLOCK_SEC = 8;
const MOST_BLOCKS = 3;

/**
 * The samples of a range from its start, or from its end backwards; `afterCut` then tells of a cut between a sample and
 * the one handed out before it. The next blocks are decoded meanwhile, and stopped when the caller leaves off.
 */
export async function* samplesFrom(
  source: ProbedSource,
  range: FrameRange,
  backwards: boolean,
  { ffmpeg, threads }: { ffmpeg: Ffmpeg; threads: number },
): AsyncGenerator<Sample> {
  const length = Math.round(BLOCK_SEC * samplingOf(source.media.video).fps);
  const stop = new AbortController();
  const read = async (offset: number): Promise<Sample[]> => {
    const block = backwards
      ? { from: Math.max(range.from, range.to - offset - length), to: range.to - offset }
      : { from: range.from + offset, to: Math.min(range.to, range.from + offset + length) };
    const samples: Sample[] = [];
    await readSamples(source, block, { ffmpeg, signal: stop.signal }, (sample) => void samples.push(sample));
    return backwards ? samples.reverse() : samples;
  };

  const reading: Promise<Sample[]>[] = [];
  let offset = 0;
  const readAhead = (): void => {
    for (
      ;
      offset < range.to - range.from && reading.length < Math.min(threads, MOST_BLOCKS);
      offset += length
    ) {
      reading.push(read(offset));
      // Awaited in its turn; until then a failure must not count as unhandled.
      reading.at(-1)!.catch(() => {});
    }
  };
  let cutAhead = false;
  try {
    for (readAhead(); reading.length > 0; ) {
      const samples = await reading.shift()!;
      readAhead();
      for (const sample of samples) {
        yield backwards ? { ...sample, afterCut: cutAhead } : sample;
        cutAhead = sample.afterCut;
        // The models never wait, so without this nothing would empty the decoders' pipes or hear of a cancel.
        await new Promise(setImmediate);
      }
    }
  } finally {
    stop.abort();
    await Promise.allSettled(reading);
  }
}
