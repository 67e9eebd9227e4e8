/*
 * Copies what the stage's videos and canvases show into one `ImageData`. Each source is first
 * placed in canvas pixels, then either sampled straight from its video frame or, if any source is
 * not an I420 video, drawn through the 2D context and read back.
 */
import { type Rect, sampleVideoFrame } from './sampleVideoFrame.ts';

type Source = HTMLVideoElement | HTMLCanvasElement;

const isVideo = (source: Source): source is HTMLVideoElement => source instanceof HTMLVideoElement;

/** Where a source's whole picture lies and what its parent lets show of it, in pixels of the canvas. */
function placed(source: Source, canvas: HTMLCanvasElement): { source: Source; box: Rect; clip: Rect } {
  const stage = canvas.parentElement!.getBoundingClientRect();
  const scale = canvas.width / stage.width;
  const rectOf = (element: Element): Rect => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return {
      left: (left - stage.left) * scale,
      top: (top - stage.top) * scale,
      width: width * scale,
      height: height * scale,
    };
  };
  const [w, h] = isVideo(source) ? [source.videoWidth, source.videoHeight] : [source.width, source.height];
  const own = rectOf(source);
  // `contain` fits the whole picture in; any other value is treated as covering. A 1920×1080 video
  // covering 270×480 is zoomed by 0.444 to about 853×480, and its sides overhang.
  const pick = getComputedStyle(source).objectFit === 'contain' ? Math.min : Math.max;
  const zoom = pick(own.width / w, own.height / h);
  const [width, height] = [w * zoom, h * zoom];
  const box = {
    left: own.left + (own.width - width) / 2,
    top: own.top + (own.height - height) / 2,
    width,
    height,
  };
  return { source, box, clip: rectOf(source.parentElement!) };
}

/**
 * The pixels of the videos and canvases of the stage that `context`'s canvas covers, each where it shows; null while
 * a video has no picture. `reused` is filled again if it has the right size.
 */
export async function copyStagePicture(
  context: CanvasRenderingContext2D,
  reused: ImageData | null,
): Promise<ImageData | null> {
  const { canvas } = context;
  const sources = [...canvas.parentElement!.querySelectorAll<Source>('video, canvas')].filter(
    (source) => source !== canvas && source.checkVisibility(),
  );
  // This must come before the frames are made, since `new VideoFrame` throws for a video without
  // current data.
  if (sources.some((source) => isVideo(source) && source.readyState < source.HAVE_CURRENT_DATA)) return null;
  const panes = sources.map((source) => placed(source, canvas));
  const frames = sources.map((source) => (isVideo(source) ? new VideoFrame(source) : null));
  try {
    if (frames.every((frame): frame is VideoFrame => frame?.format === 'I420')) {
      const image = reused?.width === canvas.width ? reused : new ImageData(canvas.width, canvas.height);
      // The sampler writes only inside each clip, so a reused image would keep old pixels
      // elsewhere.
      image.data.fill(0);
      // One at a time, because the sampler's calls share one plane buffer.
      for (const [index, { box, clip }] of panes.entries())
        await sampleVideoFrame(frames[index]!, image, box, clip);
      return image;
    }
    context.fillRect(0, 0, canvas.width, canvas.height);
    for (const { source, box, clip } of panes) {
      // Clips only ever narrow, so without the restore each pane would also be cut by the ones
      // before it.
      context.save();
      context.beginPath();
      context.rect(clip.left, clip.top, clip.width, clip.height);
      context.clip();
      context.drawImage(source, box.left, box.top, box.width, box.height);
      context.restore();
    }
    return context.getImageData(0, 0, canvas.width, canvas.height);
  } finally {
    // Frames hold decoder memory until closed, so this also runs when sampling or drawing fails.
    for (const frame of frames) frame?.close();
  }
}
