/*
 * Sets how long a pass may go without progress, and words the message for when that limit is
 * passed.
 */
import { isRec } from '../../../shared/general/typeGuards.ts';

export type MulticamPass = 'all' | 'recut' | 'render' | 'measure';

const MULTICAM_STALL_MS = 1_800_000;
/** A timer with a longer delay fires at once. */
const MAX_TIMER_MS = 2_147_483_647;

/** How long the engine may be silent. A render gets twice its longest shot on top. */
export function multicamStallMs(pass: MulticamPass, shots: readonly unknown[], env = process.env): number {
  // An unset variable gives NaN and an empty one 0, so both fall back to the default of 30
  // minutes.
  const wanted = Number(env.LUMVEX_MULTICAM_STALL_MS);
  const base = Number.isFinite(wanted) && wanted > 0 ? wanted : MULTICAM_STALL_MS;
  // With a longest shot from 10 to 70 s, a render gets 60 * 2000 = 120,000 ms extra, 32 minutes in
  // all by default. Malformed shots add nothing.
  const longestSec = (pass === 'render' ? shots : [])
    .map((shot) => (isRec(shot) ? Number(shot.end) - Number(shot.start) : 0))
    .filter(Number.isFinite)
    .reduce((longest, sec) => Math.max(longest, sec), 0);
  return Math.min(MAX_TIMER_MS, base + longestSec * 2000);
}

/**
 * 90,000 ms reads "2 minutes", 20,000 ms "20 seconds", and 200 ms "1 second", never zero.
 */
function waitedFor(ms: number): string {
  const minutes = Math.round(ms / 60_000);
  const [count, unit] = minutes >= 1 ? [minutes, 'minute'] : [Math.max(1, Math.round(ms / 1000)), 'second'];
  return `${count} ${unit}${count === 1 ? '' : 's'}`;
}

export function stallMessage(pass: MulticamPass, limitMs: number): string {
  const again =
    pass === 'render'
      ? 'The cut is kept — make the episode again'
      : 'What it finished is saved — analyse again to carry on';
  return `Multi-cam stopped making progress for ${waitedFor(limitMs)}, so it was stopped. ${again}.`;
}
