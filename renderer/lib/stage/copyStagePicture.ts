const naturalSize = (source: HTMLVideoElement | HTMLCanvasElement) =>
  source instanceof HTMLVideoElement
    ? { w: source.videoWidth, h: source.videoHeight }
    : { w: source.width, h: source.height };

/** Draws the stage's videos and canvases onto a canvas that covers it, each where it shows and clipped by its parent. */
export function copyStagePicture(stage: Element, context: CanvasRenderingContext2D): void {
  const frame = stage.getBoundingClientRect();
  const scale = context.canvas.width / frame.width;
  context.setTransform(scale, 0, 0, scale, -frame.left * scale, -frame.top * scale);
  for (const source of stage.querySelectorAll<HTMLVideoElement | HTMLCanvasElement>('video, canvas')) {
    const { w, h } = naturalSize(source);
    if (source === context.canvas || w === 0 || !source.checkVisibility()) continue;
    const box = source.getBoundingClientRect();
    const clip = source.parentElement!.getBoundingClientRect();
    const pick = getComputedStyle(source).objectFit === 'contain' ? Math.min : Math.max;
    const zoom = pick(box.width / w, box.height / h);
    context.save();
    context.beginPath();
    context.rect(clip.left, clip.top, clip.width, clip.height);
    context.clip();
    const [left, top] = [box.left + (box.width - w * zoom) / 2, box.top + (box.height - h * zoom) / 2];
    context.drawImage(source, left, top, w * zoom, h * zoom);
    context.restore();
  }
}
