import { useEffect } from 'react';
import { createFrameLoop } from '../../lib/player/frameLoop.ts';
import { type Playback, shownTime } from '../../lib/player/transport.ts';

/** Calls `draw` with the playhead's time: each frame while it plays, and whenever the playhead moves. */
export function useTransportFrame(
  { transport, subscribePlaying }: Playback,
  draw: (sec: number) => void,
): void {
  useEffect(() => {
    const loop = createFrameLoop(() => draw(shownTime(transport)), transport.playing);
    const sync = () => {
      draw(shownTime(transport));
      if (transport.playing()) loop.kick();
    };
    const stops = [transport.onTick(sync), transport.onElementChange(sync), subscribePlaying(sync)];
    sync();
    return () => {
      loop.stop();
      for (const stop of stops) stop();
    };
  }, [transport, subscribePlaying, draw]);
}
