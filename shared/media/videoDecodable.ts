const PLAYABLE_V = new Set(['h264', 'vp8', 'vp9', 'av1']);
const PLAYABLE_PIXFMT = new Set(['yuv420p', 'yuvj420p']);

/** Whether the page's player decodes such a picture without asking the platform. */
export const videoDecodable = (vcodec: string | null, pixFmt: string | null): boolean =>
  PLAYABLE_V.has(vcodec?.toLowerCase() ?? '') && (!pixFmt || PLAYABLE_PIXFMT.has(pixFmt.toLowerCase()));
