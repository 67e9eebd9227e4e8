/*
 * Turns one set of interview options into a summary line, a list of missing fields, a title look,
 * and the picture and title records in the shapes that `renderJob.ts` declares. The functions keep
 * no state and can be called in any order. Text is trimmed before it is used, so spaces alone
 * count as empty. `revealFor` takes its hold from `holdFor`, so `imageStay` decides both the
 * summary's wording and the record's `holdSec`.
 */
import type { ImageTransition } from '../../../shared/looks/imageTransitions.ts';
import type { StreetInterviewOptions } from '../../../shared/looks/streetOptions.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';
import type { ImageReveal, StreetTitle } from '../../../shared/records/renderJob.ts';

/** How the setup's summary tells of the picture's entrance. */
const TRANSITION_VERB: Readonly<Record<ImageTransition, string>> = {
  swipeUp: 'swipes up',
  swipeDown: 'swipes down',
  swipeLeft: 'swipes left',
  swipeRight: 'swipes right',
  fadeIn: 'fades in',
  zoomIn: 'zooms in',
};

/** The setup in one line. */
export function setupSummary(options: StreetInterviewOptions): string {
  const question = options.questionText.trim();
  // Built even when there is no picture; the list below drops it then.
  const picture = `image ${TRANSITION_VERB[options.imageTransition]}${options.imageStay ? ', and stays' : ''}`;
  // Empty parts are filtered out before joining, so no stray dot is left. Title “Rent”, no
  // question and a picture that fades in and stays give “Rent · image fades in, and stays”.
  return [options.questionTitle.trim(), question && `“${question}”`, options.referenceImagePath && picture]
    .filter(Boolean)
    .join(' · ');
}

/** What is still missing, in the order of the fields. */
export const setupProblems = (options: StreetInterviewOptions): string[] => [
  ...(options.questionTitle.trim() ? [] : ['Give the video a title.']),
  ...(options.questionText.trim() ? [] : ['Type the question.']),
];

/** The video's title says the question. */
export const titleFromQuestion = (options: StreetInterviewOptions, title: TitleLook): TitleLook => ({
  ...title,
  enabled: true,
  mode: 'user',
  text: options.questionText.trim(),
});

/** How long the picture stays, or null for the whole video. */
export const holdFor = (options: StreetInterviewOptions): number | null =>
  options.imageStay ? null : options.revealHoldSec;

/**
 * An empty image path means no reveal at all, whatever the other image options hold.
 */
export const revealFor = (options: StreetInterviewOptions): ImageReveal | null =>
  options.referenceImagePath
    ? {
        png: options.referenceImagePath,
        transition: options.imageTransition,
        holdSec: holdFor(options),
        position: options.imagePos,
        scale: options.imageScale,
      }
    : null;

/**
 * A blank title gives null, not a record with empty text.
 */
export function streetTitleFor(options: StreetInterviewOptions): StreetTitle | null {
  const text = options.questionTitle.trim();
  return text ? { text, position: options.titlePos, scale: options.titleScale } : null;
}
