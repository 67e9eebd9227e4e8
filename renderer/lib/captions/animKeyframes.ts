import { type MovingTarget, poseStyle } from '../../../shared/caption/animPose.ts';
import { captionStills } from '../../../shared/caption/captionStills.ts';
import { roundTo } from '../../../shared/looks/round.ts';
import { cssName } from '../../../shared/looks/style.ts';
import type { CaptionLook } from '../../../shared/records/looks.ts';
import { addStyleRule } from '../stage/addStyleRule.ts';

export const EXPORT_FPS = 30;

interface CaptionKeyframes {
  name: string;
  target: MovingTarget;
  durationSec: number;
  rule: string;
}

type AnimatedLook = Pick<CaptionLook, 'anim' | 'karaoke' | 'tiltDeg'>;

/** A look's entrance as CSS keyframes, one stop for each still that the export draws of it. */
export function animKeyframes(look: AnimatedLook, fps = EXPORT_FPS): CaptionKeyframes | null {
  const { anim, karaoke, tiltDeg } = look;
  const probe = { activeWord: karaoke ? 0 : -1, start: 0, end: 1, words: [{ text: 'x', active: karaoke }] };
  const stills = captionStills([probe], [true], { anim, karaoke, wipes: false }, fps);
  const atRest = stills.findIndex((still) => !still.target);
  const posed = atRest < 0 ? stills : stills.slice(0, atRest);
  const target = posed[0]?.target;
  if (!target) return null;

  const name = `cap-${anim}-${target}${target === 'line' && tiltDeg ? '-tilt' : ''}-${fps}`;
  const durationSec = posed.at(-1)!.end;
  const stops = posed.map(({ start, pose }) => {
    const declarations = Object.entries(poseStyle(pose, target, look)).map(
      ([property, value]) => `${cssName(property)}: ${value};`,
    );
    return `${roundTo(4, (start / durationSec) * 100)}% { ${declarations.join(' ')} }`;
  });
  return { name, target, durationSec, rule: `@keyframes ${name} { ${stops.join(' ')} 100% {} }` };
}

const added = new Set<string>();

/** `animKeyframes`, with the rule added to the page once per name. */
export function ensureAnimKeyframes(look: AnimatedLook, fps = EXPORT_FPS): CaptionKeyframes | null {
  const keyframes = animKeyframes(look, fps);
  if (keyframes && !added.has(keyframes.name)) {
    added.add(keyframes.name);
    addStyleRule(keyframes.rule);
  }
  return keyframes;
}

/** Runs the keyframes from `elapsedSec` on, holding each stop until the next, as the export holds its stills. */
export function stageAnimationStyle(
  keyframes: CaptionKeyframes | null,
  elapsedSec: number,
  extra?: string | null,
): { animation: string } | undefined {
  const delay = elapsedSec > 0 ? -roundTo(4, elapsedSec) : 0;
  const own = keyframes && `${keyframes.name} ${roundTo(4, keyframes.durationSec)}s step-end ${delay}s both`;
  const animation = [own, extra].filter(Boolean).join(', ');
  return animation ? { animation } : undefined;
}
