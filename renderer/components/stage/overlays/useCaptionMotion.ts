/*
 * Works out the React keys and animation styles for the caption at a given moment. The look yields
 * the keyframes and a wipe rule, while the phrase and the time yield the active group. The time
 * elapsed is then held per line and per group and turned into styles for the box or the lit words.
 */
import { useLayoutEffect, useMemo, useRef } from 'react';
import { karaokeWipeCss, wipeAnimation } from '../../../../shared/looks/karaoke.ts';
import type { CaptionLook } from '../../../../shared/records/looks.ts';
import type { CaptionPhrase } from '../../../../shared/records/overlays.ts';
import { ensureAnimKeyframes, stageAnimationStyle } from '../../../lib/captions/animKeyframes.ts';
import { stageCaptionMotion } from '../../../lib/captions/stageCaptionMotion.ts';
import { addStyleRule } from '../../../lib/stage/addStyleRule.ts';

/** The value that `elapsed` had when `key` last changed: a new delay would make a running animation jump. */
function useStartedAt(key: string, elapsed: number): number {
  const started = useRef({ key, elapsed });
  // If a line starts at 10 and is first seen at playhead 10.5, the result stays 0.5 until the key
  // changes. The ref is written during render so that a new key gets its own value at once.
  if (started.current.key !== key) started.current = { key, elapsed };
  return Math.max(0, started.current.elapsed);
}

/** How the caption on stage moves. Without a phrase, the sample line plays the look's entrance once. */
export function useCaptionMotion(
  look: CaptionLook,
  phrase: CaptionPhrase | null,
  t: number,
  playhead: number,
) {
  const { anim, karaoke, tiltDeg } = look;
  const keyframes = useMemo(() => ensureAnimKeyframes({ anim, karaoke, tiltDeg }), [anim, karaoke, tiltDeg]);
  const motion = useMemo(() => phrase && stageCaptionMotion(phrase, look, t), [phrase, look, t]);
  const wipeRule = karaokeWipeCss(look);
  useLayoutEffect(() => (wipeRule ? addStyleRule(wipeRule) : undefined), [wipeRule]);

  const group = motion?.group ?? null;
  // The sample's key holds the name of the keyframes, so another entrance counts as a new line and
  // plays.
  const lineKey = phrase ? `${phrase.start}:${phrase.end}` : `sample:${keyframes?.name}`;
  const lineElapsed = useStartedAt(lineKey, phrase ? playhead - phrase.start : 0);
  // The line is part of the key because a group index can come again in the next phrase.
  const wordElapsed = useStartedAt(`${lineKey}:${group?.index}`, group ? playhead - group.start : 0);
  const movesLine = keyframes?.target === 'line';
  const movesWord = keyframes?.target === 'word' && (motion?.wordAnim ?? true);
  const wipe = motion?.wipe ? wipeAnimation(wordElapsed) : null;
  return {
    group,
    lineKey,
    boxKey: movesLine ? lineKey : undefined,
    boxStyle:
      movesLine && (motion?.lineAnim ?? true) ? stageAnimationStyle(keyframes, lineElapsed) : undefined,
    litStyle: stageAnimationStyle(movesWord ? keyframes : null, wordElapsed, wipe),
  };
}
