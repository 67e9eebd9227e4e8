/*
 * Decides whether a caption preview hears everything that a clip plays, and words the reason when
 * it doesn't. The heard stretch and the played stretch are both worked out from the clip and
 * compared, and the note is built from the state that results.
 */
import { PREVIEW_AUDIO_SEC } from '../../../shared/records/preview.ts';
import type { Span } from '../../../shared/records/time.ts';
import { fmtDuration } from '../format/fmtDuration.ts';
import { analysisTrim } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';

export type HeardClip = Pick<QueueClip, 'durationSec' | 'trim' | 'keepAspect'>;
type Coverage = 'covered' | 'too-long' | 'unknown-duration';

/**
 * Slack for rounding: the heard end is a start plus a length, which can miss the trim's end by a
 * last digit.
 */
const EPS = 1e-6;
const COVERAGE_REASON = `Videos longer than 10 minutes can’t be word-edited yet — the transcript preview only covers the first ${fmtDuration(PREVIEW_AUDIO_SEC)}.`;
const UNKNOWN_DURATION_REASON = 'This video’s length couldn’t be read, so its words can’t be edited yet.';
const EDITS_IGNORED_CLAUSE = 'The word changes already made here will be ignored when it exports.';

/** The source time that a caption preview of the clip hears. */
function transcribedWindow(clip: HeardClip): Span {
  const trim = analysisTrim(clip);
  const start = trim?.start ?? 0;
  const asked = trim ? trim.end - trim.start : clip.durationSec;
  // A length that isn't finite, or is negative, gives an empty stretch.
  const length = Number.isFinite(asked) ? Math.min(Math.max(0, asked), PREVIEW_AUDIO_SEC) : 0;
  return { start, end: start + length };
}

/** Whether the preview heard everything that the clip plays. */
export function coverageState(clip: HeardClip): Coverage {
  const { start, end } = clip.trim ?? { start: 0, end: clip.durationSec };
  // Must come before the comparison, where a NaN end would fail the test and pass for 'too-long'.
  if (!Number.isFinite(start) || !Number.isFinite(end) || end <= start) return 'unknown-duration';
  const heard = transcribedWindow(clip);
  return start >= heard.start - EPS && end <= heard.end + EPS ? 'covered' : 'too-long';
}

export const transcriptCovers = (clip: HeardClip): boolean => coverageState(clip) === 'covered';

/** Why the clip's words can't be edited, or null when they can. */
export function coverageNote(
  clip: HeardClip,
  { hasExistingEdits }: { hasExistingEdits: boolean },
): string | null {
  const state = coverageState(clip);
  if (state === 'covered') return null;
  const reason = state === 'too-long' ? COVERAGE_REASON : UNKNOWN_DURATION_REASON;
  // The extra clause matters only to someone who has already edited words here.
  return hasExistingEdits ? `${reason} ${EDITS_IGNORED_CLAUSE}` : reason;
}
