/*
 * Draws the layout of the whole clip as a row of coloured cells, one for each visible run of
 * segments, with a handle on each change between runs. Dragging a handle retimes the end of the
 * run's last segment and writes the result to the layout store on each move. A chip shows the new
 * time until the drag finishes.
 */
import { type CSSProperties, type PointerEvent, useState } from 'react';
import { type LayoutRun, layoutRuns } from '../../lib/framing/layoutRuns.ts';
import { retimeBoundary } from '../../lib/framing/segments.ts';
import { SPLIT_COLOR, speakerColor, speakerLabel } from '../../lib/framing/speakerColors.ts';
import { LANE_LABEL_MIN_W, placeBlocks } from '../../lib/timeline/laneBlocks.ts';
import { timeToPx } from '../../lib/timeline/viewWindow.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { useLayoutDoc } from '../../store/framing/useLayoutDoc.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import { useDock } from '../timeline/dockContext.ts';
import styles from './FramingLanes.module.css';

/** Who is framed when, as a row of the dock; the changes between them can be dragged. */
export function LayoutStrip({ layoutKey }: { layoutKey: string }) {
  const doc = useLayoutDoc(({ byClip }) => byClip[layoutKey]?.doc);
  const { scale, window, timeAt } = useDock();
  // The time under the dragged edge in seconds, or null when no drag is showing one.
  const [chipSec, setChipSec] = useState<number | null>(null);
  const startDrag = usePointerDrag();
  if (!doc) return null;
  const runs = layoutRuns(doc);

  // The handlers keep the document and the run from the render in which the press happened,
  // although the strip renders again during the drag.
  const dragEdge = (press: PointerEvent, { lastSeg }: LayoutRun) => {
    press.preventDefault();
    press.stopPropagation();
    const { beginGesture, update } = useLayoutDoc.getState();
    // The ends before the drag, by which the moved one is recognised later.
    const endsAtPress = new Set(doc.segments.map(({ end }) => end));
    startDrag(press, {
      onStart: () => beginGesture(layoutKey, UNDO_LABEL.framingLayout),
      onMove({ clientX }) {
        // From the document of the press: a segment that was passed over comes back with the pointer.
        const next = retimeBoundary(doc, lastSeg, timeAt(clientX));
        // The store's current document is ignored on purpose, since the result was computed from
        // the one at the press.
        update(layoutKey, () => next);
        // The chip shows the end that wasn't there at the press. With ends at 4, 9 and 15, moving
        // 9 to 10.2 leaves 10.2 as the only new one. Back at exactly 9 there is no new end, and
        // the chip keeps its last value.
        setChipSec((shown) => next.segments.find(({ end }) => !endsAtPress.has(end))?.end ?? shown);
      },
      onFinish: () => setChipSec(null),
    });
  };

  return (
    <div className={styles.lane} data-lane="layout">
      {placeBlocks(runs, scale, window).map(
        ({ block: { start, end, layout, track, lastSeg }, left, width }) => {
          // A split has no single speaker to name, so it gets a fixed label and colour.
          const [label, color] =
            layout === 'split'
              ? ['2 people', SPLIT_COLOR]
              : [speakerLabel(doc, track), speakerColor(doc, track)];
          return (
            <div
              key={lastSeg}
              className={styles.cell}
              style={{ left, width, '--person': color } as CSSProperties}
              title={`${label} · ${start.toFixed(1)}–${end.toFixed(1)}s`}
            >
              {width >= LANE_LABEL_MIN_W && label}
            </div>
          );
        },
      )}
      {runs.slice(0, -1).map((run, index) => (
        <i
          // biome-ignore lint/suspicious/noArrayIndexKey: the dragged edge must stay the same element while it moves
          key={index}
          className={styles.edge}
          style={{ left: timeToPx(run.end, scale) }}
          title="Drag to move the layout change"
          onPointerDown={(press) => dragEdge(press, run)}
        />
      ))}
      {chipSec !== null && (
        <output className={`${styles.chip} num`} style={{ left: timeToPx(chipSec, scale) }}>
          {chipSec.toFixed(1)}s
        </output>
      )}
    </div>
  );
}
