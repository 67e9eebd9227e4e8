import type { Rect } from '../../../shared/framing/rectAt.ts';
import { drawsWithGpu } from '../stage/drawsWithGpu.ts';
import { sampleVideoFrame } from '../stage/sampleVideoFrame.ts';

/** Paints crops of a video's present frame on `canvas`, one below the other. */
export function panePainter(canvas: HTMLCanvasElement) {
  const isSlow = !drawsWithGpu();
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: isSlow })!;
  let image: ImageData | null = null;
  let waiting: { video: HTMLVideoElement; panes: readonly Rect[] } | null = null;
  let isBusy = false;

  async function paint(video: HTMLVideoElement, panes: readonly Rect[]): Promise<void> {
    if (video.readyState < video.HAVE_CURRENT_DATA) return;
    const { width } = canvas;
    const height = canvas.height / panes.length;
    // Without a graphics card `drawImage` can't keep up with playback. At rest its smoother picture is worth the time.
    const frame = isSlow && !video.paused ? new VideoFrame(video) : null;
    try {
      if (frame?.format !== 'I420') {
        for (const [index, { x, y, w, h }] of panes.entries())
          context.drawImage(video, x, y, w, h, 0, index * height, width, height);
        return;
      }
      if (image?.width !== width || image.height !== canvas.height)
        image = new ImageData(width, canvas.height);
      const { videoWidth, videoHeight } = video;
      for (const [index, { x, y, w, h }] of panes.entries()) {
        const [across, down, top] = [width / w, height / h, index * height];
        const box = {
          left: -x * across,
          top: top - y * down,
          width: videoWidth * across,
          height: videoHeight * down,
        };
        await sampleVideoFrame(frame, image, box, { left: 0, top, width, height });
      }
      context.putImageData(image, 0, 0);
    } finally {
      frame?.close();
    }
  }

  /** One at a time and only the newest, or an older frame could cover a later one. */
  return async (video: HTMLVideoElement, panes: readonly Rect[]): Promise<void> => {
    waiting = { video, panes };
    if (isBusy) return;
    isBusy = true;
    try {
      while (waiting) {
        const next = waiting;
        waiting = null;
        await paint(next.video, next.panes);
      }
    } finally {
      isBusy = false;
    }
  };
}
