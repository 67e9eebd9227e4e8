/*
 * Runs the auto edit over highlights of the open recording. It takes the live ones that aren't
 * being edited yet, fetches cues for their words a few at a time, and then plans and commits all
 * cuts together against the store as it is by then. Running marks and the batch count live in
 * `useAutoEditRuns` and are cleared however the run ends.
 */
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { AutoEditSummary } from '../../lib/autoEdit/autoEditToast.ts';
import type { CuedWords } from '../../lib/autoEdit/planCuts.ts';
import { liveHighlightsOf } from '../../lib/clips/highlights.ts';
import { planHighlightsAutoEdit } from '../../lib/clips/planHighlightsAutoEdit.ts';
import { aiWordsOf } from '../../lib/cues/aiWords.ts';
import { fetchCues } from '../../lib/cues/fetchCues.ts';
import { wordsInClip } from '../../lib/words/clipWords.ts';
import { showToast } from '../shell/toast.ts';
import { CLIP_CHANGED, CUES_LANGUAGE, commitAutoEdit } from '../words/commitAutoEdit.ts';
import { AUTO_EDITING, autoEditCovers, setRunning, useAutoEditRuns } from '../words/useAutoEditRuns.ts';
import { framingDocOf } from './selectors.ts';
import { useClips } from './useClips.ts';

const AI_CONCURRENCY = 3;

type Batch = { done: number; total: number };

export const clipsAutoEditBlocker = (hasWords: boolean, running: boolean): string | null =>
  running ? AUTO_EDITING : hasWords ? null : 'Find clips first';

/**
 * `done` counts finished answers, so 0 of 3 reads "1 of 3"; the cap keeps 3 of 3 from reading "4
 * of 3".
 */
export const autoEditAllLabel = ({ done, total }: Batch): string =>
  `Auto-editing ${Math.min(done + 1, total)} of ${total}…`;

/** Counts a run over several highlights, until a newer run takes the count over. */
function startBatch(total: number) {
  // A single highlight gets no batch, and both returned functions then do nothing.
  let own: Batch | null = total > 1 ? { done: 0, total } : null;
  if (own) useAutoEditRuns.setState({ batch: own });
  const replace = (next: Batch | null): void => {
    // Compared by identity: once a newer run has stored its own batch, this one no longer writes.
    // After `end`, `own` is null, so a late count is ignored too.
    if (own && useAutoEditRuns.getState().batch === own) useAutoEditRuns.setState({ batch: next });
    own = next;
  };
  return { count: () => replace(own && { total, done: own.done + 1 }), end: () => replace(null) };
}

async function run(asked: readonly Highlight[], onAnswer: () => void): Promise<AutoEditSummary | null> {
  const before = useClips.getState();
  const answers = new Map<string, CuedWords>();
  // One iterator shared by all workers, so each highlight is taken by exactly one of them. An
  // array here would make every worker ask for all.
  const waiting = asked.values();
  const askInTurn = async (): Promise<void> => {
    for (const { id, start, end } of waiting) {
      const words = wordsInClip(before.words, start, end);
      answers.set(id, {
        words,
        cues: await fetchCues(aiWordsOf(words, before.wordEdits.overrides), CUES_LANGUAGE),
      });
      onAnswer();
    }
  };
  await Promise.all(Array.from({ length: AI_CONCURRENCY }, askInTurn));

  // Read again after the waiting: highlights removed meanwhile drop out of the targets.
  const state = useClips.getState();
  const targets = liveHighlightsOf(state.highlights).flatMap((highlight) => {
    const cued = answers.get(highlight.id);
    return cued ? [{ highlight, cued }] : [];
  });
  // The cues belong to the words they were asked for, so a replaced word list or another recording
  // voids all answers.
  if (state.words !== before.words || state.hash !== before.hash || targets.length === 0) {
    showToast(CLIP_CHANGED);
    return null;
  }
  const { result, summary } = planHighlightsAutoEdit(state, targets);
  commitAutoEdit('clips', summary, () => state.applyAutoEdit(result));
  // Zooms on a clip without framing would lie over a centre crop.
  for (const { highlight } of targets)
    if (!framingDocOf(state, highlight))
      state.ensureLayoutDraft(highlight.id, { background: true }).catch(() => {});
  return summary;
}

/** Cuts the stutters and pauses of some highlights and adds zooms, as one undo step; null when it didn't. */
export async function runClipsAutoEdit(ids: readonly string[]): Promise<AutoEditSummary | null> {
  const { highlights, words } = useClips.getState();
  const asked = liveHighlightsOf(highlights).filter(({ id }) => ids.includes(id) && !autoEditCovers([id]));
  if (asked.length === 0 || words.length === 0) return null;
  // Marked before the first await, so that a call made meanwhile finds these ids running.
  for (const { id } of asked) setRunning(id, true);
  const batch = startBatch(asked.length);
  try {
    // The `await` keeps the marks until the run has settled; a bare return would clear them at
    // once.
    return await run(asked, batch.count);
  } finally {
    for (const { id } of asked) setRunning(id, false);
    batch.end();
  }
}
