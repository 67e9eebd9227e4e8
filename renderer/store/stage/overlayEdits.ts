import { sameValue } from '../../../shared/general/sameValue.ts';
import type { Position } from '../../../shared/records/looks.ts';
import { PROJECT_MODES, type ProjectMode } from '../../../shared/records/projectFile.ts';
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
  withSnap,
} from '../../lib/stage/overlayElements.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import { pushHistory, type UndoHistory } from '../../lib/undo/history.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { noteChange, notePush, registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { useEditor } from '../editor/useEditor.ts';
import {
  activeMode,
  changeLook,
  lookFor,
  overlayHistoryOf,
  setOverlayHistoryOf,
} from '../projects/modeLooks.ts';
import { showStepToast } from '../shell/showStepToast.ts';

const DOMAIN_ID = 'overlays';
const editor = useEditor.getState;

/** What the editor shows; or the look of a mode in which an action ended while another was open. */
const looksOf = (mode: ProjectMode) => (mode === activeMode() ? editor() : lookFor(mode).look);

function capture({ el, field }: Pick<OverlaySnap, 'el' | 'field'>, mode = activeMode()): OverlaySnap {
  const looks = looksOf(mode);
  const shown = isShown(looks, el);
  if (field === 'pos') return { el, shown, field, pos: positionOf(looks, el) };
  return field === 'size' ? { el, shown, field, size: sizeOf(looks, el) } : { el, shown };
}

const write = (snap: OverlaySnap, mode = activeMode()): void =>
  changeLook(mode, (look) => withSnap(look, snap));

/** Whether a move or resize snapshot holds the element's current value. */
function isCurrent(snap: OverlaySnap): boolean {
  if (snap.field !== 'pos') return snap.field === 'size' && snap.size === sizeOf(editor(), snap.el);
  const { cx, cy } = positionOf(editor(), snap.el);
  return snap.pos.cx === cx && snap.pos.cy === cy;
}

const neverSame = () => false;

/** Each mode's steps lie beside its look, which all modes without a project file share. */
const stepsOf = (mode: ProjectMode) =>
  createUndoDomain<OverlaySnap>({
    id: DOMAIN_ID,
    mode: () => mode,
    history: () => overlayHistoryOf(mode),
    setHistory: (next) => setOverlayHistoryOf(mode, next),
    capture: (like) => capture(like, mode),
    apply(snap, next) {
      setOverlayHistoryOf(mode, next);
      write(snap, mode);
    },
    keepsSteps: true,
  });

export function installOverlayUndo(): void {
  // Multi-cam shows no overlays.
  for (const mode of PROJECT_MODES) if (mode !== 'multicam') registerUndoDomain(mode, stepsOf(mode));
}

const LABEL_NOUNS = {
  Captions: 'caption',
  Title: 'title',
  Question: 'question',
  Watermark: 'watermark',
} as const;

const labelOf = (
  el: OverlayElement,
  action: 'Remove' | 'Restore' | 'Move' | 'Resize',
  mode: ProjectMode = activeMode(),
) => UNDO_LABEL[`${LABEL_NOUNS[restoreName(el, mode)]}${action}`];

/** One press on an overlay: at most one undo step, and none if the box ends where it began. */
export function beginOverlayGesture(el: OverlayElement) {
  const guard = armGesture<{ history: UndoHistory<OverlaySnap>; start: OverlaySnap }>();
  const mode = activeMode();

  function change(wanted: OverlaySnap, action: 'Move' | 'Resize'): void {
    if (isCurrent(wanted)) return;
    stepOnce(guard, () => {
      guard.before = { history: overlayHistoryOf(mode), start: capture(wanted) };
      // The router hears of it only at the end, so a gesture that comes to nothing keeps every redo list.
      setOverlayHistoryOf(
        mode,
        pushHistory(guard.before.history, guard.before.start, neverSame, labelOf(el, action)),
      );
    });
    write(wanted);
  }

  return {
    move: (pos: Position) => change({ el, shown: true, field: 'pos', pos }, 'Move'),
    size: (size: number) => change({ el, shown: true, field: 'size', size }, 'Resize'),
    end: () =>
      endGesture(guard, (before) => {
        if (before && sameValue(before.start, capture(before.start))) {
          setOverlayHistoryOf(mode, before.history);
          noteChange();
        } else notePush(mode, DOMAIN_ID);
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
function setShown(mode: ProjectMode, el: OverlayElement, shown: boolean): boolean {
  if (isShown(looksOf(mode), el) === shown) return false;
  stepsOf(mode).begin(capture({ el }, mode), labelOf(el, shown ? 'Restore' : 'Remove', mode));
  write({ el, shown }, mode);
  return true;
}

export function restoreOverlay(el: OverlayElement, { select = false, mode = activeMode() } = {}): void {
  if (!setShown(mode, el, true) || !select || mode !== activeMode()) return;
  focusRequest = el;
  editor().selectStage(el);
  askPanelFor(el);
}

export function removeOverlay(el: OverlayElement): void {
  const mode = activeMode();
  if (!setShown(mode, el, false)) return;
  if (editor().stageSel === el) editor().selectStage(null);
  showStepToast(`${restoreName(el, mode)} removed`, {
    mode,
    run: () => restoreOverlay(el, { select: true, mode }),
  });
}
