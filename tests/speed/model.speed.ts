/**
 * One word cut in a long transcript, with everything that follows from it, against a tenth of that transcript.
 * The figures that must hold on any machine are the ratios; the limits in ms are for a desktop computer.
 */

import { clipCuts } from '../../renderer/lib/pieces/clipCuts.ts';
import { clipPieces, clipSource, clipSpans } from '../../renderer/lib/pieces/clipPieces.ts';
import { pieceAdvance } from '../../renderer/lib/pieces/following.ts';
import { spanAt } from '../../renderer/lib/pieces/masterTime.ts';
import { pieceLayout, spansDuration } from '../../renderer/lib/pieces/pieces.ts';
import type { QueueClip } from '../../renderer/lib/queue/queueClip.ts';
import { applyDeleteKey } from '../../renderer/lib/words/deleteKey.ts';
import { transcriptWords } from '../../renderer/lib/words/transcriptWords.ts';
import { cutHoles } from '../../shared/cuts/cutHoles.ts';
import { gapKey, overrideKey } from '../../shared/cuts/wordKeys.ts';
import { median } from '../../shared/framing/median.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../shared/records/words.ts';

/** The mean, not the median: that would count collecting garbage for the long transcript only. */
function timed(runs: number, work: (run: number) => void): number {
  const start = performance.now();
  for (let run = 0; run < runs; run++) work(run);
  return (performance.now() - start) / runs;
}

/**
 * A recording of 0.36 s a word with a cut at every 20th and a piece at every 200th. `mixed`: half of the cuts are
 * silences, with filler pairing, corrections and a dragged edge.
 */
function recording(count: number, mixed: boolean) {
  const preview = Array.from({ length: count }, (_, i) => ({
    word: i % 20 === 3 ? 'um' : `word${i % 900}`,
    start: Math.round(i * 360) / 1000,
    end: Math.round(i * 360 + (i % 20 === 10 ? 50 : 250)) / 1000,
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
  const every = (step: number, first = 0) => words.filter((_, i) => i % step === first).map(overrideKey);
  const edits: WordEdits = mixed
    ? {
        hidden: [],
        cut: every(40),
        cutGaps: words.flatMap((word, i) => (i % 40 === 10 ? gapKey(word, words[i + 1]!) : [])),
        overrides: Object.fromEntries(every(200, 7).map((key) => [key, 'corrected'])),
        cutEdges: { [`after:${overrideKey(words[10]!)}`]: 3.7 },
      }
    : { ...EMPTY_EDITS, cut: every(20) };
  return { preview, clip, edits };
}

function measure(count: number, mixed: boolean) {
  const { preview, clip, edits } = recording(count, mixed);
  let present = edits;
  let spans = clipSpans(clip, []);
  const cutOne = (loaded: readonly PreviewWord[], run: number) => {
    const words = transcriptWords(loaded);
    const head = (run * 40 + 5) % count;
    const press = { key: 'Delete', shiftKey: false };
    present = applyDeleteKey(press, words, { anchor: head, head }, present, () => true, mixed)!;
    cutHoles(words, present, mixed);
    const cuts = clipCuts(loaded, present, mixed);
    const nextClip: QueueClip = { ...clip, wordEdits: present };
    spans = clipSpans(nextClip, cuts);
    const source = clipSource(clip, cuts);
    pieceLayout(clipPieces(clip), () => source);
  };
  cutOne(preview, 0);
  const cut = timed(60, (run) => cutOne(preview, 1 + run));
  // A new list has no look-up tables yet.
  const first = timed(9, (run) => cutOne([...preview], 61 + run));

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

for (const mixed of [false, true]) {
  // In turns: a machine that is slow for a moment then slows both sides of the ratio.
  const rounds = Array.from({ length: 7 }, () => ({
    tenth: measure(4_000, mixed).cut,
    ...measure(40_000, mixed),
  }));
  const usual = (figure: (round: (typeof rounds)[number]) => number) => median(rounds.map(figure));
  console.log(`40,000 words, 200 pieces, 2,000 ${mixed ? 'cut words and silences' : 'cut words'}`);
  console.log(`  one word cut with the Delete key: ${ms(usual(({ cut }) => cut))} (limit 5 ms)`);
  console.log(`  the first cut after loading, look-up tables included: ${ms(usual(({ first }) => first))}`);
  console.log(`  playhead look-up: ${ms(usual(({ lookUp }) => lookUp))} (limit 0.01 ms)`);
  console.log(
    `  against a tenth of it all: ${usual(({ cut, tenth }) => cut / tenth).toFixed(1)} times the time (limit 12)`,
  );
}
