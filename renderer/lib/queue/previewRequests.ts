import type { PreviewWord } from '../../../shared/records/words.ts';
import { analysisTrim } from './previewEntry.ts';
import type { QueueClip } from './queueClip.ts';

/** The recogniser is asked for the same language everywhere. */
const PREVIEW_LANGUAGE = 'English';

type ShownClip = Pick<QueueClip, 'id' | 'path' | 'durationSec' | 'trim' | 'keepAspect'>;

/** What to ask the caption previews for while a clip is on stage; null: nothing. */
export const previewRequest = (clip: ShownClip | null | undefined, live: boolean) =>
  live && clip
    ? {
        clipId: clip.id,
        path: clip.path,
        durationSec: clip.durationSec,
        language: PREVIEW_LANGUAGE,
        trim: analysisTrim(clip),
      }
    : null;

/** What to ask the framing previews for; they follow who speaks, so they wait for the words. */
export const reframeRequest = (
  clip: ShownClip | null | undefined,
  {
    live,
    speakerTracking,
    words,
    maxPeople = null,
  }: {
    live: boolean;
    speakerTracking: boolean;
    /** Of a ready caption preview. */
    words: readonly PreviewWord[] | null | undefined;
    maxPeople?: number | null;
  },
) =>
  live && clip && speakerTracking && words
    ? { clipId: clip.id, path: clip.path, words, trim: analysisTrim(clip), maxPeople }
    : null;
