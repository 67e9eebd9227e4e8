import { type RefObject, useEffect } from 'react';
import { subscribeFrame } from '../../../lib/player/frameClock.ts';
import { kickOnMediaEvents } from '../../../lib/player/mediaEvents.ts';
import { captureDue, captureSize, whenPresented } from '../../../lib/street/master/masterCapture.ts';
import { useVideoEl } from '../../../store/stage/useVideoEl.ts';
import { useStreet } from '../../../store/street/useStreet.ts';

function copyFrame(video: HTMLVideoElement, canvas: HTMLCanvasElement): void {
  if (video.readyState < video.HAVE_CURRENT_DATA || video.videoWidth === 0) return;
  const { w, h } = captureSize(video.videoWidth, video.videoHeight);
  if (canvas.width !== w || canvas.height !== h) Object.assign(canvas, { width: w, height: h });
  try {
    canvas.getContext('2d')?.drawImage(video, 0, 0, w, h);
  } catch {
    // The last picture stays.
  }
}

/** Keeps the canvas at the player's whole frame: exactly while it rests, and twice a second while it plays. */
export function useMasterPicture(canvasRef: RefObject<HTMLCanvasElement | null>, sourceId: string): void {
  const video = useVideoEl('street');
  const playing = useStreet((state) => state.playing);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another interview's picture is due at once.
  useEffect(() => {
    const canvas = canvasRef.current;
    if (!video || !canvas) return;
    const copy = () => copyFrame(video, canvas);
    if (playing) {
      let copiedMs: number | null = null;
      return subscribeFrame(() => {
        if (!captureDue(copiedMs, performance.now())) return;
        copiedMs = performance.now();
        copy();
      });
    }
    let cancelWait = (): void => {};
    const onNewFrame = (): void => {
      copy();
      cancelWait();
      cancelWait = whenPresented(video, copy);
    };
    // Otherwise the faces of an interview whose file is gone would lie on another's picture.
    const blank = () => canvas.getContext('2d')?.reset();
    if (!video.hasAttribute('src') || video.error) blank();
    video.addEventListener('error', blank);
    copy();
    const unlisten = kickOnMediaEvents([video], onNewFrame, ['seeked', 'loadeddata']);
    return () => {
      video.removeEventListener('error', blank);
      unlisten();
      cancelWait();
    };
  }, [canvasRef, video, playing, sourceId]);
}
