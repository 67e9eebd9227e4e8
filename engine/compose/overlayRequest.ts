import type { OnsetEnvelope } from '../../shared/caption/onsets.ts';
import { captionPhrases } from '../../shared/caption/phrases.ts';
import type { OverlayRequest } from '../../shared/records/overlays.ts';
import type { RenderJob, RenderWord, StreetJob } from '../../shared/records/renderJob.ts';
import { PLAY } from './layers.ts';

export interface FinishedVideo {
  input: string;
  destination: string;
  fps: number;
  durationSec: number;
  words: readonly RenderWord[];
  envelope: OnsetEnvelope | null;
  title: string;
}

/** Everything that is drawn over the finished video, for the host to draw it. */
export function overlayRequest(job: RenderJob | StreetJob, video: FinishedVideo): OverlayRequest {
  const { captions, title, streetTitle, watermark, imageReveal } = job;
  const shown = captions.enabled !== false;
  return {
    outputs: [
      {
        id: 'video',
        baseVideo: video.input,
        outputPath: video.destination,
        playW: PLAY.width,
        playH: PLAY.height,
        fps: video.fps,
        durationSec: video.durationSec,
        caption: {
          style: captions,
          phrases: shown ? captionPhrases(video.words, captions.wordsPerCaption, video.envelope) : [],
        },
        ...(title.enabled && video.title.trim() !== '' && { title: { style: title, text: video.title } }),
        ...(streetTitle && { streetTitle }),
        ...(watermark && { watermark: { ...watermark, text: watermark.text ?? '' } }),
        ...(imageReveal && { imageReveal }),
      },
    ],
  };
}
