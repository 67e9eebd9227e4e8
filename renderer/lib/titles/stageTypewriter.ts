import { CAPTION_LEAD_SEC } from '../../../shared/caption/captionStates.ts';
import { titleGraphemes, titleLayout } from '../../../shared/caption/titleLayout.ts';
import { type TypewriterStill, typewriterAt, typewriterStills } from '../../../shared/caption/typewriter.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';
import { createFrameLoop, type FrameScheduler } from '../player/frameLoop.ts';
import type { Transport } from '../player/transport.ts';

const STAGE_TYPEWRITER_HZ = 30;

/** A number: that many graphemes are visible. */
export type TypewriterView = 'full' | 'hidden' | number;

export type TypedLook = Pick<TitleLook, 'prefix' | 'emojiOn'>;

export const stageStills = (look: TypedLook, text: string): TypewriterStill[] =>
  typewriterStills(titleLayout(text, look).count, STAGE_TYPEWRITER_HZ);

/** Paused before the typing begins, the whole title shows, so that it can be seen and selected. */
export function stageTypewriterView(
  stills: readonly TypewriterStill[],
  t: number,
  playing: boolean,
): TypewriterView {
  const visible = typewriterAt(stills, t);
  if (visible === undefined) return 'hidden';
  return visible > 0 ? visible : playing ? 'hidden' : 'full';
}

/** The starts of the stills that reveal more than white space. */
const typewriterClickTimes = (graphemes: readonly string[], stills: readonly TypewriterStill[]) =>
  stills
    .filter(({ visible }, index) =>
      /\S/.test(graphemes.slice(stills[index - 1]?.visible ?? 0, visible).join('')),
    )
    .map(({ start }) => start);

export function stageClickTimes(look: TypedLook, text: string, on: boolean): number[] | null {
  const times = on
    ? typewriterClickTimes(titleGraphemes(titleLayout(text, look)), stageStills(look, text))
    : [];
  return times.length > 0 ? times : null;
}

/**
 * Reports the seconds since the export's start: now, on every frame while the transport plays, and after every seek
 * while it is paused. Returns the function that stops it.
 */
export function followTypingTime(
  transport: Transport,
  exportStart: number,
  report: (t: number, playing: boolean) => void,
  scheduler?: FrameScheduler,
): () => void {
  const read = () => {
    const playing = transport.playing();
    const masterSec = playing ? transport.liveTime() + CAPTION_LEAD_SEC : transport.currentTime();
    report(masterSec - exportStart, playing);
  };
  const loop = createFrameLoop(read, transport.playing, scheduler);
  const unsubscribe = transport.onTick(() => (transport.playing() ? loop.kick() : read()));
  read();
  loop.kick();
  return () => {
    unsubscribe();
    loop.stop();
  };
}
