export function clearCanvas(canvas: HTMLCanvasElement, context: CanvasRenderingContext2D): void {
  context.resetTransform();
  context.clearRect(0, 0, canvas.width, canvas.height);
}
