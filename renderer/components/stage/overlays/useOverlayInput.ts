/*
 * Turns pointer, key and focus events on an overlay into selecting, moving, resizing, removing and
 * opening its panel. A press selects the overlay and opens a gesture, which the drag or resize
 * helper feeds and then ends. The click that follows learns from `gestured` whether the press was
 * more than a click. Delayed actions share one timer, so a later one replaces one that still
 * waits.
 */
import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useEffect,
  useRef,
} from 'react';
import { clamp } from '../../../../shared/general/clamp.ts';
import { SIZE_MAX, SIZE_MIN, WM_SCALE_MAX, WM_SCALE_MIN } from '../../../../shared/looks/lookKeys.ts';
import { modalHoldsKeys } from '../../../lib/keys/modalKeys.ts';
import { beginDrag, beginResize } from '../../../lib/stage/overlayDrag.ts';
import { type OverlayElement, sizeOf } from '../../../lib/stage/overlayElements.ts';
import {
  clickOpensPanel,
  editingText,
  focusInspector,
  isEditedText,
  overlayKeyAction,
} from '../../../lib/stage/stageInput.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { modalsOpen } from '../../../store/shell/modalsOpen.ts';
import {
  askPanelFor,
  beginOverlayGesture,
  removeOverlay,
  takeOverlayFocus,
} from '../../../store/stage/overlayEdits.ts';
import { useStageFrame } from '../stageFrame.ts';

/** Opening the inspector can move the stage, so it waits until no second click can follow. */
const DOUBLE_CLICK_MS = 500;

/**
 * Within the limits, a text size of 41.6 becomes 42, while a watermark scale of 0.35 keeps its
 * fraction.
 */
const allowedSize = (el: OverlayElement, size: number): number =>
  el === 'wm' ? clamp(size, WM_SCALE_MIN, WM_SCALE_MAX) : Math.round(clamp(size, SIZE_MIN, SIZE_MAX));

/** The pointer, key and focus handlers of an overlay's box, and the press handler of its corner dots. */
export function useOverlayInput(
  el: OverlayElement,
  wrapper: RefObject<HTMLElement | null>,
  selected: boolean,
) {
  const { setSnap } = useStageFrame();
  const gestured = useRef(false);
  const panelTimer = useRef<number>(undefined);
  const editor = useEditor.getState;

  useEffect(() => () => clearTimeout(panelTimer.current), []);
  // Keeps the browser's focus in step with the selection. A deselected box gives its focus up, so
  // focusing it again fires `onFocus` and selects it.
  useEffect(() => {
    const box = wrapper.current;
    if (selected && takeOverlayFocus(el)) box?.focus({ preventScroll: true });
    else if (!selected && document.activeElement === box) box?.blur();
  }, [selected, el, wrapper]);

  function later(ms: number, action: () => void): void {
    clearTimeout(panelTimer.current);
    panelTimer.current = window.setTimeout(action, ms);
  }

  // Selecting has to come before focusing: `onFocus` does nothing for an overlay that is already
  // selected, and would otherwise open the panel at once. Clearing the timer lets the second press
  // of a double-click cancel the panel that the first click asked for.
  function press(isGesture: boolean) {
    clearTimeout(panelTimer.current);
    gestured.current = isGesture;
    editor().selectStage(el);
    wrapper.current?.focus({ preventScroll: true });
    return beginOverlayGesture(el);
  }

  function onCornerPress(event: PointerEvent): void {
    if (event.button !== 0) return;
    event.preventDefault();
    // The dots lie inside the box, whose own `onPointerDown` would otherwise start a drag as well.
    event.stopPropagation();
    const gesture = press(true);
    beginResize(event, sizeOf(editor(), el), (size) => gesture.size(allowedSize(el, size)), gesture.end);
  }

  const handlers = {
    onPointerDown(event: PointerEvent): void {
      if (event.button !== 0 || isEditedText(event.target)) return;
      const gesture = press(false);
      beginDrag(
        event,
        (position, snap) => {
          gesture.move(position);
          setSnap(snap);
        },
        (dragged) => {
          gesture.end();
          setSnap(null);
          gestured.current = dragged;
        },
        null,
        { inFrame: true },
      );
    },
    onClick({ detail, target }: MouseEvent): void {
      if (clickOpensPanel({ gestured: gestured.current, clicks: detail, inText: isEditedText(target) }))
        later(DOUBLE_CLICK_MS, () => askPanelFor(el));
    },
    // The wait lets the box's own double-click handler begin a text edit first; if one has begun,
    // the panel isn't asked for.
    onDoubleClick: () => later(0, () => editingText() || askPanelFor(el)),
    onFocus({ target, currentTarget }: FocusEvent): void {
      // React's focus events bubble, so focus that lands on something inside the box, such as a
      // text being edited, is ignored here.
      if (target !== currentTarget || editor().stageSel === el) return;
      editor().selectStage(el);
      askPanelFor(el);
    },
    onKeyDown(event: KeyboardEvent): void {
      const action = selected && overlayKeyAction(event);
      if (!action || modalHoldsKeys(modalsOpen())) return;
      event.preventDefault();
      if (action === 'remove') removeOverlay(el);
      else {
        askPanelFor(el);
        // A folded column opens first.
        later(0, focusInspector);
      }
    },
  };
  return { handlers, onCornerPress };
}
