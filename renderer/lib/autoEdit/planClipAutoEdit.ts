import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { EMPTY_EDITS, type TranscriptWord, type WordEdits } from '../../../shared/records/words.ts';
import { clipPieces, clipSpans, piecesPatch } from '../pieces/clipPieces.ts';
import { spansDuration } from '../pieces/pieces.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { headTail, newHoles } from '../words/autoEditWindow.ts';
import { canZoom } from '../zooms/canZoom.ts';
import { generateZooms } from '../zooms/generateZooms.ts';
import { addedZooms, keptShots, sameWindow, trimIsOurs, windowsOf, withoutRemoved } from './autoEditRules.ts';
import type { AutoEditSummary } from './autoEditToast.ts';
import { type CuedWords, momentWordsOf, planCuts } from './planCuts.ts';

const MIN_TIGHTENED_SEC = 1;

/** What an automatic edit makes of a queue clip: cuts first, then tighter ends, then zooms on what is left. */
export function planClipAutoEdit(
  clip: QueueClip,
  transcript: readonly TranscriptWord[],
  cued: CuedWords,
  fillerWords: boolean,
) {
  const spansOf = (of: QueueClip, edits: WordEdits) =>
    clipSpans(of, cutSpans(transcript, edits, fillerWords));
  const pieces = clipPieces(clip);
  const windows = windowsOf(pieces);
  const span = { start: windows[0]!.start, end: windows.at(-1)!.end };

  const edits = clip.wordEdits ?? EMPTY_EDITS;
  const cuts = planCuts(
    transcript,
    edits,
    windows.map((window) => ({ window, cued })),
    fillerWords,
  );
  // A plan that would leave nothing to play is not applied.
  const applied = spansOf(clip, cuts.after).length > 0;
  const [base, after] = applied ? [cuts.cleared, cuts.after] : [edits, edits];

  const tightens = pieces.length === 1 && trimIsOurs(clip.autoTrim, span);
  const window = tightens
    ? headTail(transcript, after, span, { minLen: MIN_TIGHTENED_SEC, fillerWords })
    : span;
  const moved = sameWindow(window, span) ? undefined : [{ ...pieces[0]!, ...window }];
  const finished = spansOf(moved ? { ...clip, ...piecesPatch(clip, moved) } : clip, after);

  const existing = clip.zooms ?? [];
  const momentWords = momentWordsOf(cued);
  const generated = canZoom(clip.sourceDims)
    ? generateZooms({
        existing,
        window,
        transcript,
        edits: after,
        fillerWords,
        momentWords,
        kept: keptShots(finished),
      })
    : existing;
  const zooms = withoutRemoved(generated, existing, clip.autoZoomsRemoved);

  const summary: AutoEditSummary = {
    removed: newHoles(transcript, base, after, fillerWords),
    seconds: Math.max(0, spansDuration(spansOf(clip, base)) - spansDuration(finished)),
    zooms: addedZooms(zooms, existing),
    aiFailed: cued.cues === null,
    pausesOnly: !applied || !cuts.cutsWords,
  };
  const autoTrim = tightens ? (clip.autoTrim && !moved ? clip.autoTrim : window) : undefined;
  return {
    result: { wordEdits: after, zooms, pieces: moved, autoTrim, sourceDims: clip.sourceDims },
    summary,
  };
}
