import { create } from 'zustand';
import type { Position } from '../../../shared/records/looks.ts';
import { stepForMode } from '../../lib/modes/steps.ts';
import { askRightPanel } from '../../lib/shell/panelAsks.ts';
import { armGesture, endGesture, stepOnce } from '../../lib/stage/gestureGuard.ts';
import {
  isShown,
  type OverlayElement,
  type OverlaySnap,
  positionOf,
  restoreName,
  sizeOf,
  withShown,
} from '../../lib/stage/overlayElements.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import { emptyHistory, pushHistory, type UndoHistory } from '../../lib/undo/history.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { noteChange, notePush, registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { useEditor } from '../editor/useEditor.ts';
import { showToast } from '../shell/toast.ts';

/** The undo history of the caption, title and watermark, shared by every mode with a stage. */
export const useOverlays = create<{ history: UndoHistory<OverlaySnap> }>(() => ({ history: emptyHistory() }));

const DOMAIN_ID = 'overlays';
const editor = useEditor.getState;
const history = () => useOverlays.getState().history;
const setHistory = (next: UndoHistory<OverlaySnap>) => useOverlays.setState({ history: next });

function capture({ el, field }: Pick<OverlaySnap, 'el' | 'field'>): OverlaySnap {
  const shown = isShown(editor(), el);
  if (field === 'pos') return { el, shown, field, pos: positionOf(editor(), el) };
  return field === 'size' ? { el, shown, field, size: sizeOf(editor(), el) } : { el, shown };
}

function write(snap: OverlaySnap): void {
  const { el } = snap;
  if (snap.field === 'pos') editor().setPosition(el, snap.pos);
  else if (snap.field !== 'size') useEditor.setState(withShown(editor(), el, snap.shown));
  else if (el === 'wm') editor().setWmScale(snap.size);
  else editor().setSize(el, snap.size);
}

/** Whether a move or resize snapshot holds the element's current value. */
function isCurrent(snap: OverlaySnap): boolean {
  if (snap.field !== 'pos') return snap.field === 'size' && snap.size === sizeOf(editor(), snap.el);
  const { cx, cy } = positionOf(editor(), snap.el);
  return snap.pos.cx === cx && snap.pos.cy === cy;
}

const neverSame = () => false;

const steps = createUndoDomain<OverlaySnap>({
  id: DOMAIN_ID,
  mode: () => editor().mode,
  history,
  setHistory,
  capture,
  apply(snap, next) {
    setHistory(next);
    write(snap);
  },
  same: neverSame,
  keepsSteps: true,
});

/** Another look has become the live one: the steps of the one before would write their old values into it. */
export function replaceOverlayHistory(next: UndoHistory<OverlaySnap> = emptyHistory()): void {
  setHistory(next);
  noteChange();
}

export function installOverlayUndo(): void {
  for (const mode of ['edit', 'bulk', 'clips', 'street'] as const) registerUndoDomain(mode, steps);
}

const LABEL_NOUNS = {
  Captions: 'caption',
  Title: 'title',
  Question: 'question',
  Watermark: 'watermark',
} as const;

const labelOf = (el: OverlayElement, action: 'Remove' | 'Restore' | 'Move' | 'Resize') =>
  UNDO_LABEL[`${LABEL_NOUNS[restoreName(el, editor().mode)]}${action}`];

/** One press on an overlay: at most one undo step, and none if the box ends where it began. */
export function beginOverlayGesture(el: OverlayElement) {
  const guard = armGesture<{ history: UndoHistory<OverlaySnap>; start: OverlaySnap }>();

  function change(wanted: OverlaySnap, action: 'Move' | 'Resize'): void {
    if (isCurrent(wanted)) return;
    stepOnce(guard, () => {
      guard.before = { history: history(), start: capture(wanted) };
      // The router hears of it only at the end, so a gesture that comes to nothing keeps every redo list.
      setHistory(pushHistory(history(), guard.before.start, neverSame, labelOf(el, action)));
    });
    write(wanted);
  }

  return {
    move: (pos: Position) => change({ el, shown: true, field: 'pos', pos }, 'Move'),
    size: (size: number) => change({ el, shown: true, field: 'size', size }, 'Resize'),
    end: () =>
      endGesture(guard, (before) => {
        if (before && isCurrent(before.start)) {
          setHistory(before.history);
          noteChange();
        } else notePush(editor().mode, DOMAIN_ID);
      }),
  };
}

let focusRequest: OverlayElement | null = null;

/** True once after `restoreOverlay` asked that this element's box take the keyboard focus. */
export function takeOverlayFocus(el: OverlayElement): boolean {
  const isAsked = focusRequest === el;
  if (isAsked) focusRequest = null;
  return isAsked;
}

/** Opens the right column with the element's inspector, if the element is still selected. */
export function askPanelFor(el: OverlayElement): void {
  if (editor().stageSel === el) askRightPanel(stepForMode(editor().mode));
}

/** Returns false when the element is in that state already. */
function setShown(el: OverlayElement, shown: boolean): boolean {
  if (isShown(editor(), el) === shown) return false;
  steps.begin(capture({ el }), labelOf(el, shown ? 'Restore' : 'Remove'));
  write({ el, shown });
  return true;
}

export function restoreOverlay(el: OverlayElement, { select = false } = {}): void {
  if (!setShown(el, true) || !select) return;
  focusRequest = el;
  editor().selectStage(el);
  askPanelFor(el);
}

export function removeOverlay(el: OverlayElement): void {
  if (!setShown(el, false)) return;
  if (editor().stageSel === el) editor().selectStage(null);
  showToast(`${restoreName(el, editor().mode)} removed`, {
    action: { label: 'Undo', run: () => restoreOverlay(el, { select: true }) },
  });
}
