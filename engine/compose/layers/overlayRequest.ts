import { bareWord } from '../../../shared/caption/bareWord.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { withOpeningCaption } from '../../../shared/caption/openingCaption.ts';
import { captionPhrases, type WordToCaption } from '../../../shared/caption/phrases.ts';
import type { CaptionPhrase, OverlayRequest } from '../../../shared/records/overlays.ts';
import type { RenderJob, StreetJob } from '../../../shared/records/renderJob.ts';
import { OUTPUT_SIZES } from '../encoding.ts';
import { PLAY } from './layers.ts';

interface FinishedVideo {
  input: string;
  destination: string;
  fps: number;
  durationSec: number;
  words: readonly WordToCaption[];
  /**
   * True when the engine transcribed the words itself: their punctuation then ends phrases. A job's own words are shown
   * unchanged.
   */
  heard: boolean;
  envelope: OnsetEnvelope | null;
  /** Output seconds at which another recording begins. */
  breaksSec?: readonly number[];
  title: string;
}

/** Captions show words without the marks around them, as the preview does. */
const bare = (phrase: CaptionPhrase): CaptionPhrase => {
  const words = phrase.words.map((word) => ({ ...word, text: bareWord(word.text) }));
  return { ...phrase, words, text: words.map(({ text }) => text).join(' ') };
};

function phrasesOf(
  { captions }: RenderJob | StreetJob,
  { words, heard, envelope, breaksSec }: FinishedVideo,
) {
  if (captions.enabled === false) return [];
  const phrases = withOpeningCaption(captionPhrases(words, captions.wordsPerCaption, envelope, breaksSec));
  return heard ? phrases.map(bare) : phrases;
}

/** Everything that is drawn over the finished video, for the host to draw it. */
export function overlayRequest(job: RenderJob | StreetJob, video: FinishedVideo): OverlayRequest {
  const { captions, title, streetTitle, watermark, imageReveal } = job;
  // Text that is scaled up would be softer than the video under it.
  const pixelRatio = OUTPUT_SIZES[job.resolution].width / PLAY.width;
  return {
    outputs: [
      {
        id: 'video',
        baseVideo: video.input,
        outputPath: video.destination,
        playW: PLAY.width,
        playH: PLAY.height,
        ...(pixelRatio > 1 && { pixelRatio }),
        fps: video.fps,
        durationSec: video.durationSec,
        caption: {
          style: captions,
          phrases: phrasesOf(job, video),
        },
        ...(title.enabled && video.title.trim() !== '' && { title: { style: title, text: video.title } }),
        // Without a style of its own it would take the captions' whenever the title is off.
        ...(streetTitle && { streetTitle: { style: title, ...streetTitle } }),
        ...(watermark && { watermark: { ...watermark, text: watermark.text ?? '' } }),
        ...(imageReveal && { imageReveal }),
      },
    ],
  };
}
