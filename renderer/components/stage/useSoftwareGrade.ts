import { useEffect, useRef, useState } from 'react';
import { SINGLE_RATIO } from '../../../shared/framing/cropDims.ts';
import type { PictureLook } from '../../../shared/records/looks.ts';
import { pixelGrader } from '../../lib/looks/pixelGrader.ts';
import { copyStagePicture } from '../../lib/stage/copyStagePicture.ts';
import { drawsWithGpu } from '../../lib/stage/drawsWithGpu.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useTransportPlaying } from '../../store/stage/useTransportPlaying.ts';
import { useVideoEl } from '../../store/stage/useVideoEl.ts';

/** Bounds the work for each frame on a large or dense screen. */
const MAX_WIDTH_PX = 720;

/**
 * Without a graphics card the browser takes over 100 ms a frame for the grade's CSS filters. While the stage plays
 * on such a machine, the picture is copied to `canvas` and graded there instead. `isPainted` says when it shows.
 */
export function useSoftwareGrade(look: PictureLook, isGraded: boolean) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const mode = useEditor((state) => state.mode);
  const video = useVideoEl(mode);
  // In this order: the first question about the graphics card takes a moment, which must not fall into playback.
  const isSlow = isGraded && !drawsWithGpu();
  const isNeeded = useTransportPlaying(mode) && isSlow && video !== null;
  const [isPainted, setPainted] = useState(false);

  useEffect(() => {
    const element = canvas.current;
    if (!isNeeded || !element || !video) return setPainted(false);
    const context = element.getContext('2d', { alpha: false, willReadFrequently: true })!;
    const stage = element.parentElement!;
    const grade = pixelGrader(look);
    let [videoRequest, paintRequest] = [0, 0];
    let image: ImageData | null = null;
    let isBusy = false;

    const paint = async () => {
      const width = Math.min(MAX_WIDTH_PX, Math.round(stage.clientWidth * devicePixelRatio));
      if (width === 0 || isBusy) return;
      if (element.width !== width)
        Object.assign(element, { width, height: Math.round(width / SINGLE_RATIO) });
      isBusy = true;
      const copy = await copyStagePicture(context, image).finally(() => {
        isBusy = false;
      });
      if (!copy || !element.isConnected) return;
      grade(copy.data);
      context.putImageData(copy, 0, 0);
      if (!image) setPainted(true);
      image = copy;
    };
    const onVideoFrame = () => {
      videoRequest = video.requestVideoFrameCallback(onVideoFrame);
      // Later in the same display frame, once the framing has moved the panes.
      paintRequest = requestAnimationFrame(paint);
    };
    onVideoFrame();
    return () => {
      video.cancelVideoFrameCallback(videoRequest);
      cancelAnimationFrame(paintRequest);
    };
  }, [isNeeded, video, look]);

  return { canvas, isNeeded, isPainted: isNeeded && isPainted };
}
