import type { Span } from '../../../shared/records/time.ts';
import type { Turn } from '../speakers/turns.ts';
import { LEAD_SEC, type Pacing } from './pacing.ts';

/** The cut is worked out in steps of this length. */
export const STEP_SEC = 0.1;

export const stepAt = (masterSec: number): number => Math.max(0, Math.round(masterSec / STEP_SEC));

/** What a director would want to see, before the least length of a shot and the cameras' coverage have their say. */
export interface Wish extends Span {
  /** The best first; one that isn't recording gives way to the next. */
  cameras: readonly number[];
  reason: 'auto' | 'crosstalk' | 'fallback';
  /** What a second of another camera costs; 1 is missing the talker. */
  weight: number;
}

const BACKCHANNEL =
  /^(yeah|yes|yep|yup|no|right|okay|ok|sure|wow|oh|ah|really|exactly|true|totally|nice|cool|huh|m+|h+m+|m+h+m+|uh+|um+|uhhuh|(ha)+h?)$/;

/** "Yeah", "right, okay": listening aloud, not taking the word. */
export const isBackchannel = ({ words }: Turn): boolean =>
  words.length <= 4 && words.every(({ text }) => BACKCHANNEL.test(text.toLowerCase().replace(/[^a-z]/g, '')));

/** In a pause it matters little who is on: that is where a shot finds room to reach its least length. */
const PAUSE_WEIGHT = 0.15;
/** The wide shot comes this long after the last word. */
const LINGER_SEC = 0.8;

interface Talk {
  turns: readonly Turn[];
  crosstalk: readonly Span[];
  camerasOf(turn: Turn): number[];
  /** Null when the cut is not to go wide by itself. */
  wide: number | null;
  /** Shown when nobody says anything at all. */
  fallback: number;
  endSec: number;
}

/** Later wishes lie over earlier ones. */
export function wishesOf(
  { turns, crosstalk, camerasOf, wide, fallback, endSec }: Talk,
  pacing: Pacing,
): Wish[] {
  const real = turns.filter((turn) => !isBackchannel(turn));
  const shown = real.filter(({ start, end }) => end - start >= pacing.shortestTurnSec);
  const pauses = [{ start: 0, end: 0, cameras: shown[0] ? camerasOf(shown[0]) : [fallback] }]
    .concat(shown.map((turn) => ({ ...turn, cameras: camerasOf(turn) })))
    .map(
      ({ end, cameras }, index): Wish => ({
        start: end,
        end: shown[index]?.start ?? endSec,
        cameras,
        reason: 'auto',
        weight: PAUSE_WEIGHT,
      }),
    );
  const speech = real.map(
    (turn): Wish => ({
      start: turn.start - LEAD_SEC,
      end: turn.end,
      cameras: camerasOf(turn),
      reason: 'auto',
      // Too short to win a shot by itself, but several in a row make the wide shot the better one.
      weight: shown.includes(turn) ? 1 : 0.5,
    }),
  );
  if (wide === null) return [...pauses, ...speech];

  const silences = [{ end: -LINGER_SEC }, ...turns]
    .map(({ end }, index) => ({ start: end + LINGER_SEC, end: turns[index]?.start ?? endSec }))
    .filter(({ start, end }) => end - start + LINGER_SEC >= pacing.silenceSec || turns.length === 0);
  return [
    ...pauses,
    ...silences.map((span): Wish => ({ ...span, cameras: [wide], reason: 'fallback', weight: 0.5 })),
    ...speech,
    ...crosstalk.map((span): Wish => ({ ...span, cameras: [wide], reason: 'crosstalk', weight: 1 })),
  ];
}
