import { roundFraction } from '../../shared/framing/rounding.ts';
import { clamp } from '../../shared/general/clamp.ts';
import type { FaceSample } from '../../shared/records/framing.ts';
import type { FollowRequest, FollowResult, FollowStop } from '../../shared/records/people.ts';
import { roundMs } from '../../shared/records/time.ts';
import type { ProbedSource } from '../compose/plan/probeSource.ts';
import { faceModels } from '../faces/faceModels.ts';
import type { Square } from '../faces/frame.ts';
import type { Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import { readSamples, type Sample } from '../scan/readSamples.ts';
import { samplingOf } from '../scan/sampling.ts';
import { createFollower, subjectAt } from './follower.ts';
import { samplesFrom } from './samplesFrom.ts';

/** Somebody may pass behind a post or another person for this long. */
const LOST_AFTER_SEC = 2;

const NOT_FOUND: FollowResult = {
  version: 1,
  snapped: null,
  samples: [],
  spans: [],
  stopped: { back: 'lost', fwd: 'lost' },
};

/** Follows a person from a click, backwards and forwards, until they are lost or the source or the unknown part ends. */
export async function followClick(
  source: ProbedSource,
  { clicks, from, known }: FollowRequest,
  options: { ffmpeg: Ffmpeg; threads: number; signal: AbortSignal },
): Promise<FollowResult> {
  const click = clicks[from]!;
  const { endSec } = source.media.video;
  const { fps, every, width, height } = samplingOf(source.media.video);
  const lastSample = Math.floor((Math.round(endSec * fps) - 1) / every);
  const clickFrame = clamp(Math.round((click.t * fps) / every), 0, lastSample) * every;
  const clicked: Sample[] = [];
  await readSamples(
    source,
    { from: clickFrame, to: clickFrame + 1 },
    options,
    (sample) => void clicked.push(sample),
  );

  const models = await faceModels();
  const box = { x: click.x * width, y: click.y * height, size: click.h * height, angle: 0 };
  const subject =
    clicked[0] && click.t <= source.media.durationSec && (await subjectAt(models, clicked[0], box));
  if (!subject) return NOT_FOUND;

  const sampleOf = (frame: number, { x, y, size }: Square): FaceSample => ({
    t: roundMs(frame / fps),
    x: roundFraction(clamp(x / width, 0, 1)),
    y: roundFraction(clamp(y / height, 0, 1)),
    h: roundFraction(size / height),
  });
  const walk = async (backwards: boolean, borders: number[], sourceEdge: number) => {
    const limit = backwards ? Math.max(sourceEdge, ...borders) : Math.min(sourceEdge, ...borders);
    const limitFrame = Math.round(limit * fps);
    const range = backwards ? { from: limitFrame, to: clickFrame } : { from: clickFrame + 1, to: limitFrame };
    const follow = createFollower(models, subject);
    const samples: FaceSample[] = [];
    let [lastSeen, lastLooked] = [clickFrame, clickFrame];
    for await (const sample of samplesFrom(source, range, backwards, options)) {
      options.signal.throwIfAborted();
      const isFirstBack = backwards && lastLooked === clickFrame;
      const found = await follow(sample, isFirstBack ? clicked[0]!.afterCut : sample.afterCut);
      lastLooked = sample.frame;
      if (found) {
        samples.push(sampleOf(sample.frame, found));
        lastSeen = sample.frame;
      } else if (Math.abs(sample.frame - lastSeen) > LOST_AFTER_SEC * fps) break;
    }
    if (Math.abs(lastLooked - lastSeen) > 2 * every)
      return { samples, until: roundMs(lastSeen / fps), stop: 'lost' as const };
    const stop: FollowStop = borders.includes(limit) ? 'known' : backwards ? 'start' : 'end';
    return { samples, until: limit, stop };
  };
  const back = await walk(
    true,
    known.map(([, end]) => end).filter((end) => end < click.t),
    0,
  );
  const fwd = await walk(
    false,
    known.map(([start]) => start).filter((start) => start > click.t),
    roundMs(endSec),
  );

  const first = sampleOf(clickFrame, subject.box);
  return {
    version: 1,
    snapped: { x: first.x, y: first.y, w: roundFraction(subject.box.size / width), h: first.h },
    samples: [...back.samples.reverse(), first, ...fwd.samples],
    spans: [[Math.min(back.until, first.t), Math.max(fwd.until, first.t)]],
    stopped: { back: back.stop, fwd: fwd.stop },
  };
}
