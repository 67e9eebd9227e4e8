/*
 * Checks which stretch of a video `reframeRequest` asks to have framed; the other conditions are
 * held met, so only clip and cuts decide.
 */
import { expect, it } from 'vitest';
import type { Span } from '../../../shared/records/time.ts';
import type { PiecedClip } from '../pieces/clipPieces.ts';
import { reframeRequest } from './previewRequests.ts';

const HOURS = 14_000;
const LATE = { start: 7000, end: 7060 };
const FROM_CLIPS = { durationSec: 60, sourceDurationSec: HOURS, trim: LATE, keepAspect: true };

// In the row with cuts, 400 − 150 leaves 250 seconds to export, but the file itself is over the
// limit, so its window is asked for.
it.each<[string, PiecedClip, Span[], Span | 'whole file' | null]>([
  ['a short video', { durationSec: 300 }, [], 'whole file'],
  ['a short video that is trimmed', { durationSec: 300, trim: { start: 5, end: 9 } }, [], 'whole file'],
  ['one that can’t be exported', { durationSec: HOURS }, [], null],
  ['one minute of it', { durationSec: HOURS, trim: LATE }, [], LATE],
  ['one that cuts make short', { durationSec: 400 }, [{ start: 50, end: 200 }], { start: 0, end: 400 }],
  ['a clip from Clips', FROM_CLIPS, [], LATE],
])('frames of %s only what an export can use', (_, clip, cuts, expected) => {
  const shown = { id: 'a', path: '/a.mp4', ...clip };
  const asked = reframeRequest(shown, { live: true, speakerTracking: true, words: [], cuts });
  // A null request stays null; a request without a trim reads 'whole file'.
  expect(asked && (asked.trim ?? 'whole file')).toEqual(expected);
});
