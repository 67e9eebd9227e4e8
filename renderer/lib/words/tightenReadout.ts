/*
 * Works out what a Tighten level would do to one clip and puts it in a sentence. The preview's
 * words are moved to count from the clip's window start, planned into kept ranges, and limited to
 * the clip's pieces where it has them. The readout compares that plan with the clip's length under
 * its existing cuts, and tightenLine turns the numbers into text.
 */
import { type KeptSegment, keptDuration } from '../../../shared/cuts/spans.ts';
import { planTighten } from '../../../shared/cuts/tighten.ts';
import type { TightenLevel } from '../../../shared/records/renderJob.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { pieceJobFields } from '../jobs/pieceJobFields.ts';
import { clipCuts } from '../pieces/clipCuts.ts';
import { clipSpans, clipWindow, type PiecedClip } from '../pieces/clipPieces.ts';
import { spansDuration } from '../pieces/pieces.ts';
import type { PreviewEntry } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { spansForClip, wordsInClip } from './clipWords.ts';

/** The words of a caption preview from the start of the clip's window on. */
export const wordsForClipWindow = (
  words: readonly PreviewWord[],
  trim: Span | undefined,
): readonly PreviewWord[] =>
  trim
    ? wordsInClip(words, trim.start, trim.end).map(({ word, start, end }) => ({
        word,
        start: roundMs(Math.max(0, start - trim.start)),
        end: roundMs(Math.min(trim.end - trim.start, end - trim.start)),
      }))
    : words;

/** What a Tighten level does to a clip, in seconds. */
interface TightenReadout {
  finishedSec: number;
  outSec: number;
  removedSec: number;
  /** How many cuts the level makes inside the clip. */
  cuts: number;
}

export function tightenReadout(
  clip: PiecedClip & Pick<QueueClip, 'wordEdits'>,
  preview: Pick<PreviewEntry, 'words' | 'fillerWords'> | null | undefined,
  level: TightenLevel,
): TightenReadout | null {
  const window = clipWindow(clip);
  const length = window.end - window.start;
  // Written as a negated comparison so that a NaN length gives null as well as an empty or
  // reversed window.
  if (!preview || !(length > 0)) return null;

  const cuts = clipCuts(preview.words, clip.wordEdits, preview.fillerWords);
  const wordCuts = spansForClip(cuts, window.start, window.end);
  const words = wordsForClipWindow(preview.words, clip.trim);
  const job = pieceJobFields(clip, wordCuts);
  // A null plan means the whole clip plays. With pieces, the ranges follow the order of the
  // pieces, and one that spans two pieces is counted in both.
  const plan = (at: TightenLevel): readonly KeptSegment[] => {
    const kept = planTighten(words, length, at, job.cutSpans, preview.fillerWords) ?? [[0, length]];
    return job.pieces ? job.pieces.flatMap((piece) => within(kept, piece)) : kept;
  };

  const kept = plan(level);
  const finishedSec = spansDuration(clipSpans(clip, cuts));
  const outSec = keptDuration(kept, length);
  // The 'off' plan is split by the same pieces, so those splits cancel out: 4 ranges against 1
  // make 3 cuts.
  return {
    finishedSec,
    outSec,
    removedSec: Math.max(0, finishedSec - outSec),
    cuts: Math.max(0, kept.length - plan('off').length),
  };
}

/**
 * A range that misses the piece turns empty or reversed and is dropped: for a piece from 5 to 10,
 * [2, 8] becomes [5, 8], while [0, 4] becomes [5, 4] and goes.
 */
const within = (segments: readonly KeptSegment[], piece: Span): KeptSegment[] =>
  segments
    .map(([start, end]): KeptSegment => [Math.max(start, piece.start), Math.min(end, piece.end)])
    .filter(([start, end]) => end > start);

/** The sentence under the Tighten choice. */
export function tightenLine(
  { finishedSec, outSec, removedSec, cuts }: TightenReadout,
  format: (sec: number) => string,
): string {
  // Anything less would print as "0.0s".
  if (removedSec < 0.05) return `Exports the full ${format(finishedSec)} — nothing removed.`;
  const where = cuts === 0 ? 'from the start and end' : `across ${cuts} ${cuts === 1 ? 'cut' : 'cuts'}`;
  return `Exports ${format(outSec)} of ${format(finishedSec)} — removes ${removedSec.toFixed(1)}s ${where}.`;
}
