const SOFTWARE_RENDERER = /swiftshader|llvmpipe|basic render/i;

let known: boolean | undefined;

/** Whether the browser has a graphics card to draw with; found out once. */
export function drawsWithGpu(): boolean {
  if (known !== undefined) return known;
  const context = new OffscreenCanvas(1, 1).getContext('webgl');
  const info = context?.getExtension('WEBGL_debug_renderer_info');
  const renderer = context && info ? String(context.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  known = context !== null && !SOFTWARE_RENDERER.test(renderer);
  return known;
}
