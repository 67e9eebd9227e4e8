/*
 * Lays text blocks out as buttons in a lane and tells a click from a scrub. Blocks are placed for
 * the dock's current scale and window, and one button may stand for a whole group. A pointer press
 * goes through the press gesture, which either seeks along with the pointer or picks a block;
 * keyboard clicks take a separate path to the same pick.
 */
import { type KeyboardEvent, type PointerEvent, useMemo, useState } from 'react';
import { clamp } from '../../../../shared/general/clamp.ts';
import { arrowDirection } from '../../../lib/keys/arrowDirection.ts';
import { type LaneBlock, type PlacedBlock, placeGrouped } from '../../../lib/timeline/laneBlocks.ts';
import { commitOpenEditor } from '../../../lib/transcript/commitOpenEditor.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useDock } from '../dockContext.ts';
import { usePressGesture } from '../usePressGesture.ts';
import styles from './Lane.module.css';
import { blockStyle, Lane, type LaneTone } from './Lane.tsx';

interface TextLaneProps<B extends LaneBlock> {
  label: string;
  ariaLabel?: string;
  tone: LaneTone;
  blocks: readonly B[];
  onPick(block: B): void;
  /** Shown when there are no blocks at all. */
  emptyText?: string;
}

/** Where the video carries text. A click picks a block, a drag scrubs; the arrow keys go from block to block. */
export function TextLane<B extends LaneBlock>({
  label,
  ariaLabel = label,
  tone,
  blocks,
  onPick,
  emptyText,
}: TextLaneProps<B>) {
  const { scale, window, seek, timeAt, pauseForScrub } = useDock();
  const beginPress = usePressGesture();
  // The tone doubles as the name of the stage selection that marks this lane as selected.
  const isSelected = useEditor(({ stageSel }) => stageSel === tone);
  const placed = useMemo(() => placeGrouped(blocks, scale, window), [blocks, scale, window]);
  // One tab stop for the lane: hundreds of captions would stand in the way.
  const [focused, setFocused] = useState(0);

  function pick(block: B): void {
    commitOpenEditor();
    onPick(block);
  }

  const press = (event: PointerEvent, { block, group }: PlacedBlock<B>) =>
    beginPress(event, {
      onStart: pauseForScrub,
      // Beside the tracks timeAt goes past the window; the clamp keeps the playhead within what is
      // in view.
      onMove: ({ clientX }) => seek(clamp(timeAt(clientX), window.from, window.to)),
      onClick({ clientX }) {
        const sec = timeAt(clientX);
        // In a group the last member that has begun by the pointer's time wins: with starts at
        // 1.0, 1.4 and 1.9, a click at 1.5 picks 1.4. This relies on the group being in order of
        // start. Before the first start, or without a group, the block itself is picked.
        pick(group?.findLast(({ start }) => start <= sec) ?? block);
      },
    });

  function moveFocus(event: KeyboardEvent<HTMLElement>, index: number): void {
    const direction = arrowDirection(event.key);
    if (!direction || placed.length < 2) return;
    event.preventDefault();
    // No wrap-around: past either end the index finds no button and the focus stays.
    event.currentTarget.parentElement?.querySelectorAll('button')[index + direction]?.focus();
  }

  // Pointer clicks are handled in press, so onClick acts only on a detail of 0, as from Enter;
  // otherwise one click would pick twice. The tab stop is capped at the last button, because a
  // zoom can leave fewer of them than the focused index.
  return (
    <Lane name={label} aria-label={ariaLabel} tone={tone} isSelected={isSelected}>
      {placed.map((one, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: by place, so that a zoom moves elements instead of replacing them.
          key={index}
          type="button"
          className={styles.block}
          style={blockStyle(one)}
          tabIndex={index === Math.min(focused, placed.length - 1) ? 0 : -1}
          title={one.block.tip}
          data-space-plays
          data-dim={one.block.dim || undefined}
          data-selected={one.block.selected || one.group?.some(({ selected }) => selected) || undefined}
          data-group={!!one.group || undefined}
          onFocus={() => setFocused(index)}
          onPointerDown={(event) => press(event, one)}
          onClick={({ detail }) => detail === 0 && pick(one.block)}
          onKeyDown={(event) => moveFocus(event, index)}
        >
          {one.showLabel && one.block.label}
        </button>
      ))}
      {blocks.length === 0 && emptyText && <p className={styles.empty}>{emptyText}</p>}
    </Lane>
  );
}
