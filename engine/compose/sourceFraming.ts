import { mergeSpans } from '../../shared/cuts/spans.ts';
import { centreCropTimeline } from '../../shared/framing/wholeShot.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import { stillFraming } from '../faces/stillFraming.ts';
import type { Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import type { MediaFacts, VideoFacts } from '../ffmpeg/mediaFacts.ts';

/** The whole picture in one crop: it gets black bars where its shape differs from the output's. */
function unframed(width: number, height: number, durationSec: number): ReframeTimeline {
  const crops = [{ track: 0, w: width, h: height, keyframes: [{ t: 0, x: 0, y: 0 }] }];
  return { version: 1, width, height, segments: [{ start: 0, end: durationSec, layout: 'single', crops }] };
}

export type FramedBy = 'faces' | 'centre' | 'nothing';

/** Framing, in the source's seconds, for a source that the job brings none for. */
export async function sourceFraming(
  { path, media }: { path: string; media: MediaFacts & { video: VideoFacts } },
  plays: readonly Span[],
  by: FramedBy,
  options: { ffmpeg: Ffmpeg; threads: number; onProgress: (done: number) => void },
): Promise<ReframeTimeline> {
  const { video, durationSec } = media;
  const [width, height] = [Math.round(video.width * video.pixelAspect), video.height];
  if (by === 'nothing') return unframed(width, height, durationSec);
  const spans = mergeSpans(plays).map(([start, end]) => ({ start, end }));
  // Nothing beside the crop: faces could not move it.
  const fits = width / height <= 9 / 16 + 0.01;
  if (by === 'centre' || fits || spans.length === 0) return centreCropTimeline(width, height, durationSec);
  return stillFraming(path, spans, 0, { ...options, video });
}
