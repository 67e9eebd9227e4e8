import { WIPE_SPAN } from '../looks/karaoke.ts';
import type { CaptionAnim } from '../records/looks.ts';
import {
  ANIM_DURATION,
  ANIM_FRAME_COUNT,
  ANIM_SPECS,
  type AnimSpec,
  animPose,
  type MovingTarget,
  type Pose,
  STILL_HZ_MAX,
  stillCount,
} from './animPose.ts';
import type { CaptionState } from './captionStates.ts';

/** Stills over which a word's highlight is drawn. */
const WIPE_STILLS = ANIM_FRAME_COUNT;
/** A word or line shorter than this multiple of its animation's length is drawn without animation. */
const SHORTEST = 1.5;
const DEFAULT_FPS = 30;

/** One picture of a caption. */
interface CaptionStill {
  start: number;
  end: number;
  /** Index into the states it was made from. */
  state: number;
  /** What the pose moves. */
  target?: MovingTarget;
  pose: Pose;
  /** How far the spoken word's highlight is drawn. */
  paintT: number;
}

interface CaptionMotion {
  anim?: CaptionAnim;
  karaoke: boolean;
  /** The highlight is drawn from left to right. */
  wipes: boolean;
}

/** Two stills with the same key are the same picture. */
const stillKeyOf = (
  target: MovingTarget | undefined,
  { translate, scale, opacity, filter }: Pose,
  wipe: boolean,
  paintT: number,
): string =>
  JSON.stringify([target, translate, scale, opacity, filter, wipe && Math.min(1, paintT / WIPE_SPAN)]);

const plainStill = ({ start, end }: CaptionState, state: number): CaptionStill => ({
  start,
  end,
  state,
  pose: {},
  paintT: 1,
});

/** Appends a still, or lets the state's last one last longer when both are the same picture. */
function append(stills: CaptionStill[], still: CaptionStill, wipes: boolean): void {
  if (still.end <= still.start) return;
  const keyOf = ({ target, pose, paintT }: CaptionStill) => stillKeyOf(target, pose, wipes, paintT);
  const last = stills.at(-1);
  if (last && keyOf(last) === keyOf(still)) stills[stills.length - 1] = { ...still, start: last.start };
  else stills.push(still);
}

/** "bounce": four stills of fixed length, whatever the frame rate. */
const frozenStills = (states: readonly CaptionState[], wipes: boolean): CaptionStill[] =>
  states.flatMap((state, index) => {
    if (state.end - state.start < SHORTEST * ANIM_DURATION) return [plainStill(state, index)];
    const mover: MovingTarget = state.activeWord >= 0 ? 'word' : 'line';
    const frameSec = ANIM_DURATION / ANIM_FRAME_COUNT;
    const stills: CaptionStill[] = [];
    for (let frame = 0; frame <= ANIM_FRAME_COUNT; frame++) {
      const rests = frame === ANIM_FRAME_COUNT;
      const t = rests ? 1 : (frame + 0.5) / ANIM_FRAME_COUNT;
      const pose = animPose('bounce', t);
      const still: CaptionStill = {
        start: state.start + frame * frameSec,
        end: rests ? state.end : state.start + (frame + 1) * frameSec,
        state: index,
        ...(Object.keys(pose).length > 0 && { target: mover }),
        pose,
        paintT: wipes ? t : 1,
      };
      append(stills, still, wipes);
    }
    return stills;
  });

/** Where each line begins and how long it lasts, for every state of it. */
function linesOf(states: readonly CaptionState[], lineStarts: readonly boolean[]) {
  let first = 0;
  return states.map((_, index) => {
    if (lineStarts[index]) first = index;
    let last = first;
    while (last + 1 < states.length && !lineStarts[last + 1]) last += 1;
    return { start: states[first]!.start, end: states[last]!.end };
  });
}

/** Every distinct picture of the captions with its span, on whole frames of at most 30 a second. */
export function captionStills(
  states: readonly CaptionState[],
  lineStarts: readonly boolean[],
  { anim, karaoke, wipes }: CaptionMotion,
  fps = DEFAULT_FPS,
): CaptionStill[] {
  const spec: AnimSpec | undefined = anim && ANIM_SPECS[anim];
  if (!spec && !wipes) return states.map(plainStill);
  if (anim === 'bounce') return frozenStills(states, wipes);

  const rate = Math.min(fps, STILL_HZ_MAX);
  const frameOf = (sec: number): number => Math.ceil(sec * rate - 1e-9);
  const poses = spec ? stillCount(spec, fps) : 0;
  const tooShort = ({ start, end }: { start: number; end: number }): boolean =>
    spec !== undefined && end - start < SHORTEST * spec.durationSec;
  const lines = linesOf(states, lineStarts);

  return states.flatMap((state, index) => {
    const isLit = state.activeWord >= 0;
    const byWord = spec?.scope === 'word' && karaoke && isLit;
    const line = lines[index]!;
    const still = spec === undefined || tooShort(spec.scope === 'word' ? state : line);
    const wiping = wipes && isLit && state.end - state.start >= SHORTEST * ANIM_DURATION;
    const first = frameOf(state.start);
    const last = Math.max(first, frameOf(state.end) - 1);
    const moveFrom = byWord ? first : frameOf(line.start);

    const stills: CaptionStill[] = [];
    for (let frame = first; frame <= last; frame++) {
      const move = frame - moveFrom;
      const pose = !still && move >= 0 && move < poses ? animPose(anim, (move + 0.5) / poses) : {};
      const moves = Object.keys(pose).length > 0;
      const wiped = (frame - first + 0.5) / WIPE_STILLS;
      const paintT = wiping && wiped < WIPE_SPAN ? wiped : 1;
      const settled = !moves && paintT === 1 && (still || move >= poses);
      append(
        stills,
        {
          start: frame === first ? state.start : frame / rate,
          end: frame === last || settled ? state.end : (frame + 1) / rate,
          state: index,
          ...(moves && { target: byWord ? ('word' as const) : ('line' as const) }),
          pose,
          paintT,
        },
        wipes,
      );
      if (settled) break;
    }
    return stills.length > 0 ? stills : [plainStill(state, index)];
  });
}
