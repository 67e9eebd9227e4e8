import { createAsk } from '../ask/createAsk.ts';

interface ClipTitleAsk {
  id: string;
  /** Milliseconds of the page's monotonic clock. */
  made: number;
}

/** Older requests are ignored: a title that opens for editing so late would surprise the user. */
const CLIP_TITLE_ASK_TTL_MS = 3000;

/** Asks the clip cards to open a clip's title for editing. */
export const clipTitleAsk = createAsk<ClipTitleAsk>();

export const askClipTitle = (id: string): void => clipTitleAsk.ask({ id, made: performance.now() });

/** The clip whose title is to be opened, or null when the request is too old or its clip is gone. */
export const takeClipTitleAsk = (
  request: ClipTitleAsk | null,
  listedIds: readonly string[],
  now: number,
): string | null =>
  request && listedIds.includes(request.id) && now - request.made <= CLIP_TITLE_ASK_TTL_MS
    ? request.id
    : null;
