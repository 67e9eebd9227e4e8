/*
 * Keeps a typing title on the stage in step with the mode's transport, in picture and in sound.
 * One hook works out the title's stills and picks the one for the current time; the other
 * schedules the click times against the same transport and `exportStart`. Both do their work in
 * effects that start over when the mode, the text or the playing state changes.
 */
import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { transportFor } from '../../lib/modes/modeActions.ts';
import { getVideoEl } from '../../lib/player/videoElements.ts';
import { startTypewriterSound } from '../../lib/titles/clickScheduler.ts';
import {
  followTypingTime,
  stageClickTimes,
  stageStills,
  stageTypewriterView,
  type TypedLook,
  type TypewriterView,
} from '../../lib/titles/stageTypewriter.ts';
import { playerVolume, preloadTypingTaps, webAudioSink } from '../../lib/titles/typingTaps.ts';
import { useTransportPlaying } from './useTransportPlaying.ts';

/** How much of a typing title shows now; "full" while `on` is false. */
export function useStageTypewriter(
  mode: ProjectMode,
  { prefix, emojiOn }: TypedLook,
  text: string,
  on: boolean,
  exportStart: number,
): TypewriterView {
  // Depends on the two fields, not on the look object, so a new object with equal values does not
  // restart the effect below.
  const stills = useMemo(
    () => (on ? stageStills({ prefix, emojiOn }, text) : []),
    [on, prefix, emojiOn, text],
  );
  const playing = useTransportPlaying(mode);
  const [view, setView] = useState<TypewriterView>('full');
  // biome-ignore lint/correctness/useExhaustiveDependencies: starting and stopping change the view without a tick.
  useLayoutEffect(() => {
    if (stills.length === 0) return;
    // Starts undefined on each run, so the first report sets the view; after that, only a
    // different view causes a render.
    let shown: TypewriterView | undefined;
    return followTypingTime(transportFor(mode), exportStart, (t, isPlaying) => {
      const next = stageTypewriterView(stills, t, isPlaying);
      if (next !== shown) setView(next);
      shown = next;
    });
  }, [mode, stills, exportStart, playing]);
  // `view` may still hold a partial title from before the stills became empty, so it is ignored
  // then.
  return stills.length > 0 ? view : 'full';
}

/** Plays a typing title's clicks while the mode plays. */
export function useTypewriterSound(
  mode: ProjectMode,
  { prefix, emojiOn }: TypedLook,
  text: string,
  on: boolean,
  exportStart: number,
): void {
  const times = useMemo(() => stageClickTimes({ prefix, emojiOn }, text, on), [prefix, emojiOn, text, on]);
  const playing = useTransportPlaying(mode);
  useEffect(() => {
    if (!times) return;
    // Comes before the check for playing, so loading can begin while the mode is still paused.
    preloadTypingTaps();
    if (!playing) return;
    const sink = webAudioSink(() => playerVolume(getVideoEl(mode)));
    // The returned function is the effect's cleanup: pausing or changing the text ends the running
    // schedule before another starts.
    return startTypewriterSound(transportFor(mode), times, exportStart, sink);
  }, [mode, times, exportStart, playing]);
}
