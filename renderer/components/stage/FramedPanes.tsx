import { type ComponentProps, useEffect, useMemo, useRef } from 'react';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { FrameLoop } from '../../lib/player/frameLoop.ts';
import { startFramingLoop } from '../../lib/player/framingLoop.ts';
import styles from './FramedPanes.module.css';

interface FramedPanesProps {
  src: string | undefined;
  /** In source seconds; null shows the middle of the picture. */
  timeline: ReframeTimeline | null;
  /** The store may say so before the element moves. */
  playing?: boolean;
  /** For the first video, which is the player. */
  videoProps?: ComponentProps<'video'>;
}

/** The stage's picture: one pane, or two for two people, each showing its crop of the source. */
export function FramedPanes({ src, timeline, playing = false, videoProps }: FramedPanesProps) {
  const paneA = useRef<HTMLDivElement>(null);
  const paneB = useRef<HTMLDivElement>(null);
  const loop = useRef<Pick<FrameLoop, 'kick' | 'stop'>>(null);
  const latest = useRef({ timeline, playing });
  const hasSplit = useMemo(() => timeline?.segments.some(({ layout }) => layout === 'split'), [timeline]);

  useEffect(() => {
    const panes = { paneA: paneA.current!, paneB: paneB.current! };
    const videos = {
      videoA: panes.paneA.querySelector('video')!,
      videoB: panes.paneB.querySelector('video')!,
    };
    loop.current = startFramingLoop({ ...panes, ...videos }, () => latest.current);
    return loop.current.stop;
  }, []);
  useEffect(() => {
    latest.current = { timeline, playing };
    loop.current?.kick();
  }, [timeline, playing]);

  return (
    <div className={styles.picture}>
      <div ref={paneA} className={styles.pane}>
        <video src={src} playsInline {...videoProps} />
      </div>
      <div ref={paneB} className={styles.pane} style={{ display: 'none' }}>
        <video src={hasSplit ? src : undefined} playsInline muted />
      </div>
    </div>
  );
}

/** What the stage shows until a video plays: its first frame, or else a neutral figure. */
export const StageStill = ({ url }: { url: string | null }) =>
  url ? (
    <img className={styles.still} src={url} alt="" draggable={false} />
  ) : (
    <div className={`${styles.picture} ${styles.placeholder}`} />
  );
