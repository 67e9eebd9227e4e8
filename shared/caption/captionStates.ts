import type { CaptionPhrase } from '../records/overlays.ts';
import { secondsBetween } from '../records/time.ts';

/** No highlight is shorter: faster words light together. */
const MIN_HIGHLIGHT_SEC = 0.2;
/** How far captions run ahead of the sound. */
export const CAPTION_LEAD_SEC = 0.04;

/** One distinct picture of a caption's words. */
export interface CaptionState {
  /** The first lit word, or -1. */
  activeWord: number;
  start: number;
  end: number;
  words: { text: string; active: boolean }[];
}

/** The words `from` to `to`, both included, light together. */
interface HighlightGroup {
  start: number;
  end: number;
  from: number;
  to: number;
}

/** When each word lights: in order, and within the phrase. */
function wordTimes({ start, end, words }: CaptionPhrase): number[] {
  const times = [start];
  for (const word of words.slice(1))
    times.push(Math.min(end, Math.max(times.at(-1)!, word.at ?? word.start)));
  return times;
}

/** For a phrase with at least one word. */
export function highlightGroups(phrase: CaptionPhrase): HighlightGroup[] {
  const times = wordTimes(phrase);
  const count = times.length;
  const phraseEnd = Math.max(phrase.end, times[count - 1]!);
  const groups: HighlightGroup[] = [];
  let from = 0;
  for (let next = 1; next <= count; next++) {
    if (next < count && secondsBetween(times[from]!, times[next]!) < MIN_HIGHLIGHT_SEC) continue;
    groups.push({ start: times[from]!, end: times[next] ?? phraseEnd, from, to: next - 1 });
    from = next;
  }
  const last = groups.at(-1)!;
  if (groups.length < 2 || secondsBetween(last.start, last.end) >= MIN_HIGHLIGHT_SEC) return groups;
  const before = groups.at(-2)!;
  return [...groups.slice(0, -2), { ...before, end: last.end, to: last.to }];
}

/** The group lit at a time, or null before the first one. */
export function activeGroupAt(phrase: CaptionPhrase, t: number): (HighlightGroup & { index: number }) | null {
  if (phrase.words.length === 0) return null;
  const groups = highlightGroups(phrase);
  const index = groups.findLastIndex(({ start }) => start <= t);
  return index < 0 ? null : { index, ...groups[index]! };
}

function statesOf(phrase: CaptionPhrase, karaoke: boolean): CaptionState[] {
  const withLit = (isLit: (index: number) => boolean): CaptionState['words'] =>
    phrase.words.map(({ text }, index) => ({ text, active: isLit(index) }));
  if (!karaoke || phrase.words.length === 0)
    return [{ activeWord: -1, start: phrase.start, end: phrase.end, words: withLit(() => false) }];
  return highlightGroups(phrase).map(({ start, end, from, to }) => ({
    activeWord: from,
    start,
    end,
    words: withLit((index) => index >= from && index <= to),
  }));
}

export const captionStates = (phrases: readonly CaptionPhrase[], karaoke: boolean): CaptionState[] =>
  phrases.flatMap((phrase) => statesOf(phrase, karaoke));

/** For each caption state, whether a line begins with it. */
export const captionLineStarts = (phrases: readonly CaptionPhrase[], karaoke: boolean): boolean[] =>
  phrases.flatMap((phrase) => statesOf(phrase, karaoke).map((_, index) => index === 0));

/** The states moved earlier; those that followed each other without a gap still do. */
export function leadCaptionStates(states: readonly CaptionState[], lead = CAPTION_LEAD_SEC): CaptionState[] {
  const led: CaptionState[] = [];
  for (const state of states) {
    const before = led.at(-1);
    const start = Math.max(before?.start ?? 0, state.start - lead);
    if (before && before.end >= state.start - 1e-9) before.end = start;
    led.push({ ...state, start });
  }
  return led;
}
