import { type RefObject, useEffect } from 'react';
import { installEnvWatcher, subscribeEnv } from '../../lib/canvas/envWatcher.ts';
import { type ElementBox, observeElementBox } from '../../lib/canvas/observeElementBox.ts';

type CanvasRef = RefObject<HTMLCanvasElement | null>;

/** Keeps `box` at the canvas's size and draws after every resize. */
export function useCanvasResize(ref: CanvasRef, box: ElementBox, draw: () => void): void {
  useEffect(() => (ref.current ? observeElementBox(ref.current, box, draw) : undefined), [ref, box, draw]);
}

/** Draws now, and again when the pixel ratio or the theme changes. `ink` receives the canvas's text colour. */
export function useCanvasEnv(ref: CanvasRef, draw: () => void, ink?: { current: string }): void {
  useEffect(() => {
    const refresh = () => {
      if (ink && ref.current) ink.current = getComputedStyle(ref.current).color;
      draw();
    };
    installEnvWatcher();
    refresh();
    return subscribeEnv(refresh);
  }, [ref, draw, ink]);
}
