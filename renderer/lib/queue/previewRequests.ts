import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { editDurationBlock } from '../jobs/exportFigures.ts';
import { clipSpans, clipWindow, type PiecedClip } from '../pieces/clipPieces.ts';
import { spansDuration } from '../pieces/pieces.ts';
import { analysisTrim } from './previewEntry.ts';
import type { QueueClip } from './queueClip.ts';

/** The recogniser is asked for the same language everywhere. */
const PREVIEW_LANGUAGE = 'English';

type ShownClip = PiecedClip & Pick<QueueClip, 'id' | 'path'>;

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

/**
 * What of a clip is worth framing: all of its file, or of a long file only what an export can use. Null where the clip is
 * too long to be exported at all: hours of video would be searched for faces in vain.
 */
function framedStretch(clip: ShownClip, cuts: readonly Span[]): { trim: Span | undefined } | null {
  if (editDurationBlock(spansDuration(clipSpans(clip, cuts)))) return null;
  return { trim: analysisTrim(clip) ?? (editDurationBlock(clip.durationSec) ? clipWindow(clip) : undefined) };
}

/** What to ask the framing previews for; they follow who speaks, so they wait for the words. */
export const reframeRequest = (
  clip: ShownClip | null | undefined,
  {
    live,
    speakerTracking,
    words,
    cuts,
    maxPeople = null,
  }: {
    live: boolean;
    speakerTracking: boolean;
    /** Of a ready caption preview. */
    words: readonly PreviewWord[] | null | undefined;
    cuts: readonly Span[];
    maxPeople?: number | null;
  },
) => {
  if (!live || !clip || !speakerTracking || !words) return null;
  const stretch = framedStretch(clip, cuts);
  return stretch && { clipId: clip.id, path: clip.path, words, ...stretch, maxPeople };
};
