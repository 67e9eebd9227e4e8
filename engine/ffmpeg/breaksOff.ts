import { clamp } from '../../shared/general/clamp.ts';
import { lengthOf, type Span } from '../../shared/records/time.ts';
import type { Ffmpeg } from './ffmpeg.ts';
import type { MediaFacts } from './mediaFacts.ts';

/** Hardly anybody misses so little at the end, and some files hold a little less than they tell. */
const MISSING_SHARE = 0.02;

/** Whether a probed file is truncated before this stretch of it ends. */
export async function breaksOff(
  ffmpeg: Ffmpeg,
  path: string,
  media: Pick<MediaFacts, 'startSec'>,
  span: Span,
): Promise<boolean> {
  const last = clamp(lengthOf(span) * MISSING_SHARE, 1, 10);
  return !(await ffmpeg.holdsAny(path, media, { start: span.end - last, end: span.end }));
}
