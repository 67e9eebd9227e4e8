import type { Span } from '../records/time.ts';
import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { keySet, without } from './wordEdits.ts';
import { gapHalves, placesOf } from './wordPlaces.ts';

/** What automatic editing wants to cut. */
export interface AutoCutPlan {
  words: readonly WordKey[];
  gaps: readonly GapKey[];
}

/** The automatic cuts that the user took back. */
export const restoredAutoKeys = (edits: WordEdits): AutoCutPlan => ({
  words: (edits.autoCut ?? []).filter((key) => !keySet(edits.cut).has(key)),
  gaps: (edits.autoCutGaps ?? []).filter((key) => !keySet(edits.cutGaps).has(key)),
});

/** Cuts what the plan names, but never again what the user took back. */
export function applyAutoCuts(edits: WordEdits, plan: AutoCutPlan): WordEdits {
  // Skips keys that automatic editing cut before, whether they are still cut or the user restored them.
  const fresh = (keys: readonly string[], ...known: (readonly string[] | undefined)[]) =>
    [...new Set(keys)].filter((key) => !known.some((list) => keySet(list).has(key)));
  const words = fresh(plan.words, edits.cut, edits.autoCut);
  const gaps = fresh(plan.gaps, edits.cutGaps, edits.autoCutGaps);
  if (words.length + gaps.length === 0) return edits;
  return {
    ...edits,
    cut: [...edits.cut, ...words],
    cutGaps: [...(edits.cutGaps ?? []), ...gaps],
    autoCut: [...(edits.autoCut ?? []), ...words],
    autoCutGaps: [...(edits.autoCutGaps ?? []), ...gaps],
  };
}

export const inWindows = (windows: readonly Span[], word: Span): boolean =>
  windows.some((window) => word.end > window.start && word.start < window.end);

/** Takes back the automatic cuts that still stand within the windows. */
export function clearAutoCuts(
  edits: WordEdits,
  transcript: readonly TranscriptWord[],
  windows: readonly Span[],
): WordEdits {
  const isInside = (key: WordKey) =>
    placesOf(transcript, key).some((i) => inWindows(windows, transcript[i]!));
  const isGapInside = (key: GapKey) =>
    [...gapHalves(key)]
      .find((halves) => halves.every((half) => placesOf(transcript, half).length > 0))
      ?.every(isInside) ?? false;

  const words = new Set(edits.autoCut?.filter((key) => keySet(edits.cut).has(key) && isInside(key)));
  const gaps = new Set(
    edits.autoCutGaps?.filter((key) => keySet(edits.cutGaps).has(key) && isGapInside(key)),
  );
  if (words.size + gaps.size === 0) return edits;
  return {
    ...edits,
    cut: without(edits.cut, words),
    cutGaps: without(edits.cutGaps ?? [], gaps),
    autoCut: without(edits.autoCut ?? [], words),
    autoCutGaps: without(edits.autoCutGaps ?? [], gaps),
  };
}

/** The keys of several lists, each once, in plain text order. */
export const sortedUnion = <K extends string>(lists: readonly (readonly K[])[]): K[] =>
  [...new Set(lists.flat())].sort();
