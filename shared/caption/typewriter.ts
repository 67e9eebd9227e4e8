const TYPEWRITER_START_S = 0.06;
const TYPEWRITER_STEP_S = 0.0636;
const TYPEWRITER_HOLD_END_S = 5.5;
const TYPEWRITER_MIN_HOLD_S = 1.5;

/** The taps of a typing title, in the engine's folder "sfx"; `scripts/assets.mjs` makes them. */
export const TYPING_SFX_FILE = 'typing_taps.wav';

/** From `start` to `end` a typing title shows its first `visible` characters. */
export interface TypewriterStill {
  visible: number;
  start: number;
  end: number;
}

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** The characters as a reader counts them: an emoji of several parts is one. */
export const splitGraphemes = (text: string): string[] =>
  Array.from(segmenter.segment(text), ({ segment }) => segment);

/** When a title of `count` characters shows how many of them, at `hz` frames per second. */
export function typewriterStills(count: number, hz: number): TypewriterStill[] {
  if (!(count > 0) || !(hz > 0)) return [];
  const onFrame = (sec: number): number => Math.ceil(sec * hz - 1e-9) / hz;
  const stills: TypewriterStill[] = [];
  for (let typed = 0; typed < count; typed++) {
    const start = onFrame(TYPEWRITER_START_S + typed * TYPEWRITER_STEP_S);
    const last = stills.at(-1);
    if (last && start <= last.start) {
      last.visible = typed + 1;
      continue;
    }
    if (last) last.end = start;
    stills.push({ visible: typed + 1, start, end: start });
  }
  const last = stills.at(-1)!;
  last.end = onFrame(Math.max(TYPEWRITER_HOLD_END_S, last.start + TYPEWRITER_MIN_HOLD_S));
  return stills;
}

/** How many characters show at a time; nothing once the title is gone. */
export function typewriterAt(stills: readonly TypewriterStill[], t: number): number | undefined {
  const first = stills[0];
  if (!first || t < first.start) return 0;
  if (t >= stills.at(-1)!.end) return undefined;
  return stills.findLast((still) => still.start <= t)!.visible;
}
