import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import type { Span } from '../../../shared/records/time.ts';
import { type TimelineScale, type TimelineWindow, timeToPx } from './viewWindow.ts';

const LANE_BLOCK_MIN_W = 2;
export const LANE_LABEL_MIN_W = 56;
/** A lane with more blocks in view draws them in groups: thousands of elements can't be moved within a frame. */
const MAX_SINGLE_BLOCKS = 70;
const GROUP_MIN_W = 48;

/** Something on a lane, in the seconds of the dock's timeline. */
export interface LaneBlock extends Span {
  key: string;
  label: string;
  tip: string;
  dim?: boolean;
  selected?: boolean;
}

interface CaptionBlock extends LaneBlock {
  /** Of the phrase's first word. */
  wordStart: number;
  wordEnd: number | undefined;
}

export interface PlacedBlock<B> {
  block: B;
  left: number;
  width: number;
  showLabel: boolean;
  /** All the blocks that it stands for, where the lane is too crowded to draw each. */
  group?: readonly B[];
}

function place<B>(block: B, { start, end }: Span, scale: TimelineScale): PlacedBlock<B> {
  const left = timeToPx(start, scale);
  const width = Math.max(LANE_BLOCK_MIN_W, timeToPx(end, scale) - left);
  return { block, left, width, showLabel: width > LANE_LABEL_MIN_W };
}

const inView = <B extends Span>(blocks: readonly B[], { from, to }: TimelineWindow): B[] =>
  blocks.filter(({ start, end }) => end >= from && start <= to);

export const placeBlocks = <B extends Span>(
  blocks: readonly B[],
  scale: TimelineScale,
  window: TimelineWindow,
) => inView(blocks, window).map((block) => place(block, block, scale));

/** Like `placeBlocks`, but in a crowded lane narrow neighbours share one element. */
export function placeGrouped<B extends Span>(
  blocks: readonly B[],
  scale: TimelineScale,
  window: TimelineWindow,
): PlacedBlock<B>[] {
  const visible = inView(blocks, window);
  if (visible.length <= MAX_SINGLE_BLOCKS) return placeBlocks(visible, scale, window);
  const groupSec = GROUP_MIN_W / scale.pxPerSec;
  const placed: PlacedBlock<B>[] = [];
  for (let first = 0, next = 1; first < visible.length; first = next++) {
    const block = visible[first]!;
    const joins = ({ start, end }: Span) =>
      start >= block.start && start - block.start < groupSec && end - start < groupSec;
    while (next < visible.length && joins(visible[next]!)) next++;
    const one = place(block, { start: block.start, end: visible[next - 1]!.end }, scale);
    placed.push(next - first > 1 ? { ...one, showLabel: false, group: visible.slice(first, next) } : one);
  }
  return placed;
}

export const spanBlock = (key: string, start: number, end: number, text: string): LaneBlock => ({
  key,
  start,
  end,
  label: text,
  tip: text,
});

export const captionBlocks = (phrases: readonly CaptionPhrase[]): CaptionBlock[] =>
  phrases.map(({ start, end, text, words }, i) => ({
    key: String(i),
    start,
    end,
    label: text,
    tip: text,
    wordStart: words[0]?.start ?? start,
    wordEnd: words[0]?.end,
  }));

/** A title that stands over the whole video. */
export const editTitleBlocks = (lengthSec: number, text: string, on: boolean): LaneBlock[] =>
  on && text.trim() !== '' && lengthSec > 0 ? [spanBlock('title', 0, lengthSec, text.trim())] : [];
