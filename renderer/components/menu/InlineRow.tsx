/*
 * Shows one small row of buttons at a point of the window and keeps the keyboard with it until it
 * closes. InlineRow holds the current request, and OpenRow places it, focuses its first button,
 * listens for keys and outside presses, and hands the focus back when it goes.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isSpaceActivatable, isTypingTarget } from '../../lib/keys/ignoredKeys.ts';
import { inlineRowKeyAction } from '../../lib/menu/inlineRowKeys.ts';
import floating from './ContextMenu.module.css';
import { closeOnPressOutside, showAt } from './floatingBox.ts';
import styles from './InlineRow.module.css';
import { type InlineRowRequest, receiveInlineRows } from './openInlineRow.ts';

function OpenRow({ request, close }: { request: InlineRowRequest; close: () => void }) {
  const box = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    // Noted before the focus moves into the row; read later, it would be the row's own button.
    const opener = document.activeElement;
    showAt(box.current!, request.x, request.y);
    // The row stands at the end of the page: without the focus, the keyboard could hardly reach it.
    box.current!.querySelector('button')?.focus({ preventScroll: true });
    // With a new request the old row leaves first, so the focus is back on its opener before the
    // next row notes its own.
    return () => {
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, [request]);

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const { target } = event;
      // Space belongs to a focused button of the row, so the decision needs to know where the key
      // was pressed.
      const action = inlineRowKeyAction(event, {
        typing: isTypingTarget(target),
        inRowControl: isSpaceActivatable(target) && !!box.current?.contains(target as Node),
      });
      if (action === 'pass') return;
      event.preventDefault();
      // A swallowed key loses its default action, but the row stays open.
      if (action === 'swallow') return;
      event.stopPropagation();
      close();
    };
    const stopPresses = closeOnPressOutside(box.current, close);
    // In the capture phase, ahead of the handlers inside the page.
    window.addEventListener('keydown', onKey, true);
    return () => {
      stopPresses();
      window.removeEventListener('keydown', onKey, true);
    };
  }, [close]);

  return (
    <div ref={box} className={`${floating.floating} ${styles.row}`}>
      {request.render(close)}
    </div>
  );
}

/** The page's one inline row; `openInlineRow` raises it. */
export function InlineRow() {
  // Counted, so that a new request starts with fresh state and is measured again.
  const [request, setRequest] = useState<(InlineRowRequest & { seq: number }) | null>(null);
  useEffect(
    () => receiveInlineRows((next) => setRequest((last) => ({ ...next, seq: (last?.seq ?? 0) + 1 }))),
    [],
  );
  return request && <OpenRow key={request.seq} request={request} close={() => setRequest(null)} />;
}
