import type { KeyboardEvent, MouseEvent, PointerEvent } from 'react';
import type { Highlight } from '../../../../shared/records/clipsProject.ts';
import { splitRefusalReason } from '../../../lib/clips/highlightBounds.ts';
import { canRevert } from '../../../lib/clips/highlights.ts';
import { shortcutLabel } from '../../../lib/keys/shortcutLabels.ts';
import { openContextMenu } from '../../../lib/menu/openContextMenu.ts';
import { snapSecFor } from '../../../lib/timeline/snapping.ts';
import { timeToPx } from '../../../lib/timeline/viewWindow.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { clipsPlayhead } from '../../../store/clips/clipsPlayback.ts';
import { highlightById } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { EdgeSlider } from '../../timeline/EdgeSlider.tsx';
import { usePressGesture } from '../../timeline/usePressGesture.ts';
import styles from './ClipsDock.module.css';

const MIN_REGION_PX = 3;
const KEY_STEP_SEC = 0.1;

const clips = useClips.getState;

function moveEdge(id: string, edge: 'start' | 'end', sec: number, snapSec: number | null): void {
  const now = highlightById(clips(), id);
  if (!now) return;
  if (edge === 'start') clips().setBounds(id, sec, now.end, 'end', snapSec);
  else clips().setBounds(id, now.start, sec, 'start', snapSec);
}

function Edge({ highlight, edge }: { highlight: Highlight; edge: 'start' | 'end' }) {
  const { scale, durationSec, timeAt } = useDock();
  const beginPress = usePressGesture();
  const label = `Move the clip's ${edge}`;

  function drag(press: PointerEvent): void {
    const mark = clips().history;
    beginPress(press, {
      slop: 0,
      onStart: () => clips().beginClipsEdit(UNDO_LABEL.clipTrim),
      onMove: ({ clientX, shiftKey }) =>
        moveEdge(highlight.id, edge, timeAt(clientX), shiftKey ? null : snapSecFor(scale.pxPerSec)),
      onEnd: () => clips().cancelClipsEdit(mark),
    });
  }

  function nudge(deltaSec: number): void {
    const mark = clips().beginClipsEdit(UNDO_LABEL.clipTrim);
    moveEdge(highlight.id, edge, highlight[edge] + deltaSec, null);
    clips().cancelClipsEdit(mark);
  }

  return (
    <EdgeSlider
      className={styles.edge}
      data-edge={edge}
      style={{ left: timeToPx(highlight[edge], scale) }}
      title={label}
      aria-label={label}
      sec={highlight[edge]}
      range={[0, durationSec]}
      stepSec={KEY_STEP_SEC}
      onNudge={nudge}
      onPointerDown={drag}
    />
  );
}

function openMenu(event: MouseEvent<HTMLElement>, highlight: Highlight): void {
  event.preventDefault();
  const { id, start, end } = highlight;
  const atSec = clipsPlayhead();
  const refusal = splitRefusalReason(start, end, atSec);
  const items = [
    {
      id: 'split',
      label: 'Split at playhead',
      hint: shortcutLabel('split'),
      ...(refusal && { disabled: true, disabledReason: refusal }),
    },
    { id: 'delete', label: 'Delete clip', danger: true },
    ...(canRevert(highlight) ? [{ id: 'revert', label: 'Revert to AI bounds' }] : []),
  ];
  const act = (picked: string): void => {
    if (picked === 'split') clips().splitHighlightAt(id, atSec);
    else if (picked === 'delete') clips().remove(id);
    else clips().revertToAi(id);
  };
  event.currentTarget.focus();
  if (openContextMenu(event, items, act) && clips().selectedId !== id) clips().select(id);
}

/** One highlight on the track: a click selects it, a drag scrubs, and once selected its edges trim it. */
export function ClipRegion({ highlight, isSelected }: { highlight: Highlight; isSelected: boolean }) {
  const { id, start, end, status, title } = highlight;
  const { scale, scrubTo } = useDock();
  const beginPress = usePressGesture();

  function press(event: PointerEvent<HTMLElement>): void {
    const region = event.currentTarget;
    beginPress(event, {
      onMove: ({ clientX }) => scrubTo(clientX),
      onClick() {
        clips().select(id);
        region.focus();
      },
    });
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Delete' && event.key !== 'Backspace') return;
    event.preventDefault();
    clips().remove(id);
  }

  return (
    <>
      <button
        type="button"
        className={styles.region}
        style={{
          left: timeToPx(start, scale),
          width: Math.max(MIN_REGION_PX, (end - start) * scale.pxPerSec),
        }}
        title={title}
        aria-label={`Clip: ${title || 'untitled'}`}
        aria-pressed={isSelected}
        data-status={status}
        data-space-plays
        onPointerDown={press}
        onClick={({ detail }) => detail === 0 && clips().select(id)}
        onKeyDown={onKeyDown}
        onContextMenu={(event) => openMenu(event, highlight)}
      />
      {isSelected && <Edge highlight={highlight} edge="start" />}
      {isSelected && <Edge highlight={highlight} edge="end" />}
    </>
  );
}
