/*
 * Measures a clip for export: how long the result is, how many seconds are charged and whether
 * something stops it. Cuts and pieces give the finished length, the trim gives the stretch, and
 * whether words are shipped decides which of the two counts.
 */
import { roundHalfUp } from '../../../shared/framing/rounding.ts';
import { clipCuts } from '../pieces/clipCuts.ts';
import { clipSpans, type PiecedClip } from '../pieces/clipPieces.ts';
import { spansDuration } from '../pieces/pieces.ts';
import type { PreviewEntry } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import type { RenderWords } from '../words/renderWords.ts';

export const EDIT_MAX_DURATION_SEC = 300;
export const LENGTH_BLOCK = 'Trim to 5 minutes or less';
export const EDIT_SPAN_BLOCK = 'Pieces must fall within one 5-minute stretch';
export const EDIT_WORDS_LOADING_BLOCK = 'Loading captions…';

export interface ExportFigures {
  /** The length of the finished video. */
  finishedSec: number;
  /** Whole seconds that the job is priced for. */
  quoteSec: number;
  /** What stops the export, or null. */
  block: string | null;
}

/**
 * Rounding comes before the comparison, so 300.4 seconds still pass and 300.5 do not.
 */
const isTooLong = (seconds: number): boolean => roundHalfUp(seconds) > EDIT_MAX_DURATION_SEC;

export const editDurationBlock = (seconds: number): string | null =>
  isTooLong(seconds) ? LENGTH_BLOCK : null;

export function exportFigures(
  clip: PiecedClip & Pick<QueueClip, 'wordEdits'>,
  preview: PreviewEntry | null | undefined,
  { words }: Pick<RenderWords, 'words'>,
): ExportFigures {
  const cuts = clipCuts(preview?.words, clip.wordEdits, preview?.fillerWords);
  const finishedSec = spansDuration(clipSpans(clip, cuts));
  const stretchSec = clip.trim ? Math.max(0, clip.trim.end - clip.trim.start) : clip.durationSec;
  // Pieces at 0 to 100 and 300 to 400 give a length of 200 within a stretch of 400; without pieces
  // or cuts the two are equal.
  const lengthSec = clip.pieces?.length || cuts.length > 0 ? finishedSec : stretchSec;
  // Without words the engine transcribes everything between the first piece and the last.
  const billedSec = words ? lengthSec : Math.max(lengthSec, stretchSec);
  const stretchBlock = preview?.status === 'loading' ? EDIT_WORDS_LOADING_BLOCK : EDIT_SPAN_BLOCK;
  // The finished length is checked first, so the message about the stretch appears only when the
  // length itself would fit. A clip of 0.2 seconds is still charged as 1.
  return {
    finishedSec,
    quoteSec: Math.max(1, roundHalfUp(billedSec)),
    block: editDurationBlock(lengthSec) ?? (!words && isTooLong(stretchSec) ? stretchBlock : null),
  };
}
