/**
 * One word cut in a long transcript, with everything that follows from it, against reading every word once.
 * The figures that must hold on any machine are the ratios; the limits in ms are for a desktop computer.
 */
import type { QueueClip } from '../../renderer/lib/clips/queueClip.ts';
import { clipCuts } from '../../renderer/lib/pieces/clipCuts.ts';
import { clipPieces, clipSource, clipSpans } from '../../renderer/lib/pieces/clipPieces.ts';
import { pieceAdvance } from '../../renderer/lib/pieces/following.ts';
import { spanAt } from '../../renderer/lib/pieces/masterTime.ts';
import { pieceLayout, spansDuration } from '../../renderer/lib/pieces/pieces.ts';
import { transcriptWords } from '../../renderer/lib/words/transcriptWords.ts';
import { cutHoles } from '../../shared/cuts/cutHoles.ts';
import { setCut } from '../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../shared/cuts/wordKeys.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../shared/records/words.ts';

const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1]!;

function timed(runs: number, work: (run: number) => void): number {
  const times = Array.from({ length: runs }, (_, run) => {
    const start = performance.now();
    work(run);
    return performance.now() - start;
  });
  return median(times);
}

/** A recording of 0.36 s a word with a cut at every 20th and a piece at every 200th. */
function recording(count: number) {
  const preview = Array.from({ length: count }, (_, i) => ({
    word: `word${i % 900}`,
    start: Math.round(i * 360) / 1000,
    end: Math.round(i * 360 + 250) / 1000,
  }));
  const durationSec = count * 0.36;
  const length = durationSec / (count / 200);
  const clip: QueueClip = {
    id: 'clip',
    status: 'draft',
    path: '/long.mp4',
    name: 'long.mp4',
    durationSec,
    pieces: Array.from({ length: count / 200 }, (_, i) => ({
      id: `piece-${i}`,
      start: i * length,
      end: (i + 0.9) * length,
    })),
  };
  const words = transcriptWords(preview);
  const edits: WordEdits = { ...EMPTY_EDITS, cut: words.filter((_, i) => i % 20 === 0).map(overrideKey) };
  return { preview, clip, edits };
}

function measure(count: number) {
  const { preview, clip, edits } = recording(count);
  let present = edits;
  let spans = clipSpans(clip, []);
  const cutOne = (loaded: readonly PreviewWord[], run: number) => {
    present = setCut(present, [transcriptWords(loaded)[(run * 37 + 5) % count]!], true);
    cutHoles(transcriptWords(loaded), present);
    const cuts = clipCuts(loaded, present);
    const nextClip: QueueClip = { ...clip, wordEdits: present };
    spans = clipSpans(nextClip, cuts);
    const source = clipSource(clip, cuts);
    pieceLayout(clipPieces(clip), () => source);
  };
  const cut = timed(60, (run) => cutOne(preview, run));
  // A new list has no look-up tables yet.
  const first = timed(9, (run) => cutOne([...preview], 60 + run));

  const total = spansDuration(spans);
  const lookUps = 1000;
  const lookUp =
    timed(20, () => {
      for (let i = 0; i < lookUps; i++) {
        const position = spanAt(spans, (total * i) / lookUps)!;
        pieceAdvance(spans, position.span.at, position.sourceSec, total);
      }
    }) / lookUps;
  return { first, cut, lookUp };
}

const ms = (value: number): string => `${value.toFixed(value < 0.1 ? 5 : 2)} ms`;

measure(4_000);
const short = measure(4_000);
const long = measure(40_000);
console.log(`one word cut, 40,000 words, 2,000 cuts, 200 pieces: ${ms(long.cut)} (limit 5 ms)`);
console.log(`the first cut after loading, look-up tables included: ${ms(long.first)}`);
console.log(`playhead look-up: ${ms(long.lookUp)} (limit 0.01 ms)`);
console.log(
  `ten times the words, cuts and pieces: ${(long.cut / short.cut).toFixed(1)} times the time (limit 12)`,
);
