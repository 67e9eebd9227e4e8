import { type MouseEvent, memo, type PointerEvent, useMemo, useState } from 'react';
import { resetCutEdges, restoreSpan, setCutEdge } from '../../../../shared/cuts/cutEdges.ts';
import { type CutHole, cutHoles } from '../../../../shared/cuts/cutHoles.ts';
import type { TranscriptWord, WordEdits } from '../../../../shared/records/words.ts';
import { fmtCutTime } from '../../../lib/format/fmtCutTime.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import type { Edge } from '../../../lib/pieces/edgeDrag.ts';
import { type CutTarget, commitCutEdits, holeId, liveHole } from '../../../lib/timeline/cutTarget.ts';
import { timeToPx } from '../../../lib/timeline/viewWindow.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { useDock } from '../dockContext.ts';
import { usePressGesture } from '../usePressGesture.ts';
import styles from './CutHoles.module.css';
import { HoleMark, MARK_MIN_W } from './HoleMark.tsx';

/** A seam's handles reach this far beside it. */
const SEAM_MARGIN_PX = 12;
const PLAY_LEAD_SEC = 1.5;
/** With more in view, their handles would cover the whole track: they are only drawn until the user zooms in. */
const MAX_ADJUSTABLE = 60;

interface CutHolesProps {
  words: readonly TranscriptWord[];
  edits: WordEdits;
  fillerWords?: boolean;
  target: CutTarget;
  /** Without it the menu doesn't offer to play across a cut. */
  onPlayFrom?: (sec: number) => void;
  /** On a track of the finished video a hole takes no room: it shows as a seam at each of these times. */
  seamAt?: (hole: CutHole) => readonly number[];
  /** The edits while an edge is dragged, which are stored at the release; then null. */
  onDraft?: (edits: WordEdits | null) => void;
}

/** The holes that cut words leave, laid over a track. Their edges can be dragged and nudged. */
export const CutHoles = memo(function CutHoles(props: CutHolesProps) {
  const { words, edits, fillerWords = false, target, onPlayFrom, seamAt, onDraft } = props;
  const { scale, window, timeAt } = useDock();
  const beginPress = usePressGesture();
  const [draft, setDraft] = useState<{ edits: WordEdits; key: string; edge: Edge } | null>(null);

  const holes = cutHoles(words, draft?.edits ?? edits, fillerWords);
  const marks = useMemo(
    () =>
      holes.flatMap((hole) =>
        (seamAt?.(hole).map((sec) => ({ start: sec, end: sec })) ?? [hole]).map(({ start, end }, seam) => ({
          seam,
          hole,
          start,
          end,
        })),
      ),
    [holes, seamAt],
  );
  const marginSec = seamAt && scale.pxPerSec > 0 ? SEAM_MARGIN_PX / scale.pxPerSec : 0;
  const visible = marks.filter(
    ({ start, end }) => end >= window.from - marginSec && start <= window.to + marginSec,
  );
  type Mark = (typeof marks)[number];
  const keyOf = ({ hole, seam }: Mark) => `${holeId(hole)}:${seam}`;
  const boxOf = ({ start, end }: Mark) => ({
    left: timeToPx(start, scale) - (seamAt ? MARK_MIN_W / 2 : 0),
    width: Math.max(MARK_MIN_W, (end - start) * scale.pxPerSec),
  });

  const present = (hole: CutHole) => liveHole(words, target.edits(), hole, fillerWords);

  function moveEdge(pressed: CutHole, edge: Edge, toSec: (edgeSec: number) => number): WordEdits {
    const hole = present(pressed);
    if (!hole) return target.edits();
    const next = setCutEdge(target.edits(), hole, edge, toSec(hole[edge]));
    // An edge that is back where it stood is no edit, and stays automatic if it was.
    return liveHole(words, next, hole, fillerWords)?.[edge] === hole[edge] ? target.edits() : next;
  }

  function dragEdge(event: PointerEvent<HTMLElement>, mark: Mark, edge: Edge): void {
    const pressSec = timeAt(event.clientX);
    const editsAt = ({ clientX }: { clientX: number }) =>
      moveEdge(mark.hole, edge, (edgeSec) => edgeSec + timeAt(clientX) - pressSec);
    const show = (next: WordEdits | null) => {
      setDraft(next && { edits: next, key: keyOf(mark), edge });
      onDraft?.(next);
    };
    beginPress(event, {
      slop: 0,
      onMove: (point) => show(editsAt(point)),
      onEnd: (point) => commitCutEdits(target, editsAt(point), UNDO_LABEL.cutEdge),
      onCancel() {},
      onFinish: () => show(null),
    });
  }

  function openMenu(event: MouseEvent, mark: Mark): void {
    event.preventDefault();
    event.stopPropagation();
    const items = [
      onPlayFrom && { id: 'play', label: 'Play across this cut' },
      (mark.hole.manualStart || mark.hole.manualEnd) && { id: 'reset', label: 'Reset cut points' },
      { id: 'revert', label: 'Revert cut' },
    ].filter((item) => !!item);
    openContextMenu(event, items, (id) => {
      const hole = present(mark.hole);
      if (!hole) return;
      if (id === 'play') onPlayFrom?.(Math.max(0, mark.start - PLAY_LEAD_SEC));
      else if (id === 'reset')
        commitCutEdits(target, resetCutEdges(target.edits(), hole), UNDO_LABEL.cutEdgeReset);
      else
        commitCutEdits(target, restoreSpan(target.edits(), words, hole, fillerWords), UNDO_LABEL.wordRestore);
    });
  }

  if (visible.length > MAX_ADJUSTABLE) {
    // In whole pixels: writing and parsing hundreds of decimals would take much of a frame.
    const outline = visible
      .map(boxOf)
      .map(({ left, width }) => `M${Math.round(left)} 0h${Math.round(width)}v99h-${Math.round(width)}z`);
    return (
      <svg className={styles.crowd} aria-hidden="true">
        <path d={outline.join('')} />
      </svg>
    );
  }

  const dragged = draft && visible.find((mark) => keyOf(mark) === draft.key);
  return (
    <>
      {visible.map((mark) => (
        <HoleMark
          key={keyOf(mark)}
          hole={mark.hole}
          isSeam={!!seamAt}
          {...boxOf(mark)}
          onEdgePress={(event, edge) => dragEdge(event, mark, edge)}
          onNudge={(edge, deltaSec) =>
            commitCutEdits(
              target,
              moveEdge(mark.hole, edge, (sec) => sec + deltaSec),
              UNDO_LABEL.cutEdge,
            )
          }
          onContextMenu={(event) => openMenu(event, mark)}
        />
      ))}
      {dragged && (
        <span className={`${styles.chip} num`} style={{ left: timeToPx(dragged[draft.edge], scale) }}>
          {fmtCutTime(dragged.hole[draft.edge])}
        </span>
      )}
    </>
  );
});
