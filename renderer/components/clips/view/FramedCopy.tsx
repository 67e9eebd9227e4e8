import { useEffect, useRef } from 'react';
import type { ReframeTimeline } from '../../../../shared/records/framing.ts';
import { framedPanes } from '../../../lib/framing/framedPanes.ts';
import { panePainter } from '../../../lib/framing/panePainter.ts';
import { kickOnMediaEvents } from '../../../lib/player/mediaEvents.ts';
import { useSize } from '../../controls/useSize.ts';
import styles from './ClipsView.module.css';

/**
 * The framed picture, copied from the source player at each of its frames. Players of its own would decode the
 * recording two more times, drift away from it, and stop at each reload of a growing proxy.
 */
export function FramedCopy({
  video,
  timeline,
}: {
  video: HTMLVideoElement | null;
  timeline: ReframeTimeline | null;
}) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const painter = useRef<ReturnType<typeof panePainter>>(null);
  const painted = useRef('');
  const [sizeRef, size] = useSize<HTMLDivElement>();

  useEffect(() => {
    const target = canvas.current;
    if (!video || !target || size.width === 0) return;
    const [width, height] = [size.width, size.height].map((px) => Math.round(px * devicePixelRatio));
    // Setting a size blanks the picture, even the same one again.
    if (target.width !== width || target.height !== height) {
      Object.assign(target, { width, height });
      painted.current = '';
    }
    painter.current ??= panePainter(target);
    const paint = painter.current;

    const show = (sec: number, isNewFrame: boolean): void => {
      if (video.readyState < video.HAVE_CURRENT_DATA || video.videoWidth === 0) return;
      const panes = framedPanes(timeline, sec, video.videoWidth, video.videoHeight);
      // Copying a frame is the costliest part of a drag, and most drags leave this moment's framing alone.
      const picture = JSON.stringify([video.src, sec, panes]);
      if (isNewFrame || picture !== painted.current) void paint(video, panes);
      painted.current = picture;
    };
    const paintNow = () => video.seeking || show(video.currentTime, false);
    let request = video.requestVideoFrameCallback(function onFrame(_, { mediaTime }) {
      // At rest the framing is that of the playhead, which may lie a little after the frame's own time.
      show(video.paused && !video.seeking ? video.currentTime : mediaTime, true);
      request = video.requestVideoFrameCallback(onFrame);
    });
    const unlisten = kickOnMediaEvents([video], paintNow, ['loadeddata', 'seeked']);
    paintNow();
    return () => {
      unlisten();
      video.cancelVideoFrameCallback(request);
    };
  }, [video, timeline, size]);

  return (
    <div ref={sizeRef} className={styles.framed}>
      <canvas ref={canvas} data-framed />
    </div>
  );
}
