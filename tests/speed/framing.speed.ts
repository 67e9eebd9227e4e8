// Framing and zooms of a four-hour recording, and of a tenth of it: what is edited and drawn must not grow heavier
// than the recording.
import { computeFrameLayout } from '../../renderer/lib/framing/frameLayout.ts';
import { applyZooms } from '../../renderer/lib/zooms/applyZooms.ts';
import { docToTimeline, timelineToDoc } from '../../shared/framing/layoutDoc.ts';
import { lockTimeline } from '../../shared/framing/lockTimeline.ts';
import { shiftTimeline } from '../../shared/framing/shiftTimeline.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import type { Zoom } from '../../shared/records/zooms.ts';

const HOUR = 3600;

/** Two people who take turns every five seconds, followed five times a second. */
function followed(hours: number): ReframeTimeline {
  // Four hours give 2880 segments of 25 keyframes, 72,000 in all; a tenth gives 288 segments.
  // Keyframe times count from the start of the recording, not of the segment: segment 2 runs from
  // 10 to 15 and its keyframes from 10 to 14.8. x stays between 300 and 339.
  const segments = Array.from({ length: (hours * HOUR) / 5 }, (_, i) => ({
    start: i * 5,
    end: i * 5 + 5,
    layout: 'single' as const,
    crops: [
      {
        track: i % 2,
        w: 606,
        h: 1080,
        keyframes: Array.from({ length: 25 }, (_, k) => ({
          t: i * 5 + k / 5,
          x: 300 + ((i + k) % 40),
          y: 0,
        })),
      },
    ],
  }));
  return { version: 1, width: 1920, height: 1080, segments };
}

const zoomsOf = (hours: number): Zoom[] =>
  Array.from({ length: hours * 120 }, (_, i) => ({
    id: `z${i}`,
    start: i * 30 + 4,
    end: i * 30 + 12,
    scale: 1.2,
    ease: i % 2 ? 'snap' : 'smooth',
    origin: 'auto',
  }));

/**
 * 500 holes of 7.2 s fill an hour exactly. The spacing does not divide the zooms' 30 s, so holes
 * fall differently on each zoom: the first zoom, 4 to 12, has the hole from 8.2 to 9.2 inside it.
 */
const holesOf = (hours: number): Span[] =>
  Array.from({ length: hours * 500 }, (_, i) => ({ start: i * 7.2 + 1, end: i * 7.2 + 2 }));

function medianMs(run: () => void): number {
  const times = Array.from({ length: 9 }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  // Index 4 is the middle of nine sorted times, so it has to change together with the length
  // above.
  return times.sort((a, b) => a - b)[4]!;
}

function measure(hours: number): Record<string, number> {
  const timeline = followed(hours);
  const doc = timelineToDoc(timeline);
  const zooms = zoomsOf(hours);
  const holes = holesOf(hours);
  const end = hours * HOUR;
  return {
    'lock on': medianMs(() => lockTimeline(timeline)),
    'document to framing': medianMs(() => docToTimeline(doc)),
    'zooms around cuts': medianMs(() => applyZooms(timeline, zooms, holes)),
    'move in time': medianMs(() => shiftTimeline(timeline, -1, end)),
    '1000 drawn frames': medianMs(() => {
      // Both lengths draw 1000 frames, 14.4 s apart in four hours and 1.44 s apart in the tenth,
      // so only the cost of a single frame can make the longer one slower.
      for (let i = 0; i < 1000; i++) computeFrameLayout(timeline, (end * i) / 1000, true, 0, 360, 640);
    }),
  };
}

/**
 * Work that grows evenly with the recording comes out near 10 here, work that grows with its
 * square near 100.
 */
const tenth = measure(0.4);
const whole = measure(4);
for (const [name, ms] of Object.entries(whole))
  console.log(
    `${name}: ${ms.toFixed(2)} ms for 4 hours, ${(ms / tenth[name]!).toFixed(1)} times a tenth of it (wanted: about 10 at most)`,
  );
