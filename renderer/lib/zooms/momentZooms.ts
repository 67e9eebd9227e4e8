import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { ZOOM_SCALES } from '../../../shared/framing/sanitizeZooms.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { type Span, secondsBetween } from '../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { EASE_SEC } from './zoomCurve.ts';

export const SMOOTH_SCALE = ZOOM_SCALES.strong;
/** A moment's zoom starts this long before its word. */
const EASE_LEAD_SEC = 0.2;
const MIN_EASED_HOLD_SEC = 1;
const MAX_HOLD_SEC = 2.5;
/** A pause this long ends a sentence. */
const SENTENCE_GAP_SEC = 0.5;
const SENTENCE_END = /[.!?]["')\]]*$/;

/** When the sentence around a word ends. */
function sentenceEnd(transcript: readonly TranscriptWord[], moment: TranscriptWord): number {
  for (let i = firstWhere(transcript, (word) => word.start >= moment.start); i < transcript.length; i++) {
    const word = transcript[i]!;
    const next = transcript[i + 1];
    if (!next || SENTENCE_END.test(word.text) || secondsBetween(word.end, next.start) >= SENTENCE_GAP_SEC)
      return word.end;
  }
  return moment.end;
}

/** How long the picture stays closer for a moment: to the end of its sentence, within limits. */
export function momentSpan(transcript: readonly TranscriptWord[], moment: TranscriptWord): Span {
  const start = moment.start - EASE_LEAD_SEC;
  const holdEnd = clamp(
    sentenceEnd(transcript, moment),
    start + EASE_SEC + MIN_EASED_HOLD_SEC,
    start + EASE_SEC + MAX_HOLD_SEC,
  );
  return { start, end: holdEnd + EASE_SEC };
}
