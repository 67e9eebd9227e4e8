import { useEffect } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { modeActions } from '../../lib/modes/modeActions.ts';
import { createFrameLoop } from '../../lib/player/frameLoop.ts';

/** Draws the playhead's time: each frame while the mode plays, and whenever the playhead moves. */
export function useTransportFrame(mode: ProjectMode, draw: (masterSec: number) => void): void {
  useEffect(() => {
    const { transport, subscribePlaying } = modeActions(mode);
    const now = () => (transport.playing() ? transport.liveTime() : transport.currentTime());
    const loop = createFrameLoop(() => draw(now()), transport.playing);
    const sync = () => {
      draw(now());
      if (transport.playing()) loop.kick();
    };
    const stops = [transport.onTick(sync), transport.onElementChange(sync), subscribePlaying(sync)];
    sync();
    return () => {
      loop.stop();
      for (const stop of stops) stop();
    };
  }, [mode, draw]);
}
