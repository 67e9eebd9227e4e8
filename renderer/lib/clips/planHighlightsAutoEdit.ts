import { CLIP_MIN_SEC } from '../../../shared/clips/clipsLimits.ts';
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { addedZooms, trimIsOurs, withoutRemoved } from '../autoEdit/autoEditRules.ts';
import type { AutoEditSummary } from '../autoEdit/autoEditToast.ts';
import { type CuedWords, momentWordsOf, planCuts } from '../autoEdit/planCuts.ts';
import { headTail, newHoles, outputSeconds } from '../words/autoEditWindow.ts';
import { canZoom } from '../zooms/canZoom.ts';
import { generateZooms } from '../zooms/generateZooms.ts';

/** What automatic editing decided for one highlight. */
export interface AutoEditPatch extends Span {
  zooms: readonly Zoom[];
  autoTrim?: Span;
}

interface Recording {
  words: readonly TranscriptWord[];
  wordEdits: WordEdits;
  sourceDims: { width: number; height: number } | null;
}

type Target = { highlight: Highlight; cued: CuedWords };

const spanOf = ({ start, end }: Span): Span => ({ start, end });

/** The cuts of the highlights that keep something to play; the others stay uncut. */
function safeCuts({ words, wordEdits }: Recording, targets: readonly Target[]) {
  let cutting = targets;
  for (;;) {
    const windows = cutting.map(({ highlight, cued }) => ({ window: spanOf(highlight), cued }));
    const cuts = planCuts(words, wordEdits, windows);
    const left = cutting.filter(({ highlight }) => outputSeconds(words, cuts.after, highlight) > 0);
    if (left.length === cutting.length) return cuts;
    cutting = left;
  }
}

/** What an automatic edit makes of some highlights: cuts first, then tighter ends, then zooms on what is left. */
export function planHighlightsAutoEdit(recording: Recording, targets: readonly Target[]) {
  const { words: transcript, sourceDims } = recording;
  const { cleared, after, cutsWords } = safeCuts(recording, targets);
  const highlights = new Map<string, AutoEditPatch>();
  const summary: AutoEditSummary = {
    removed: newHoles(transcript, cleared, after),
    seconds: 0,
    zooms: 0,
    aiFailed: targets.some(({ cued }) => cued.cues === null),
    pausesOnly: !cutsWords,
  };
  for (const { highlight, cued } of targets) {
    const span = spanOf(highlight);
    const tightens = trimIsOurs(highlight.autoTrim, span);
    const window = tightens ? headTail(transcript, after, span, { minLen: CLIP_MIN_SEC }) : span;
    const existing = highlight.zooms ?? [];
    const generated = canZoom(sourceDims)
      ? generateZooms({
          existing,
          window,
          transcript,
          edits: after,
          fillerWords: false,
          momentWords: momentWordsOf(cued),
        })
      : existing;
    const zooms = withoutRemoved(generated, existing, highlight.autoZoomsRemoved);
    summary.zooms += addedZooms(zooms, existing);
    summary.seconds += Math.max(
      0,
      outputSeconds(transcript, cleared, span) - outputSeconds(transcript, after, window),
    );
    highlights.set(highlight.id, { ...window, zooms, ...(tightens && { autoTrim: window }) });
  }
  return { result: { wordEdits: after, highlights }, summary };
}
