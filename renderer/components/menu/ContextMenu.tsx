import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type MenuRequest, receiveMenus } from '../../lib/menu/openContextMenu.ts';
import styles from './ContextMenu.module.css';
import { closeWhenLeft, showAt } from './floatingBox.ts';
import { Menu } from './Menu.tsx';

/** The page's one context menu; `openContextMenu` raises it. */
export function ContextMenu() {
  // Counted: a new request starts on its own first item.
  const [request, setRequest] = useState<(MenuRequest & { seq: number }) | null>(null);
  const box = useRef<HTMLDivElement>(null);
  const menu = useRef<HTMLDivElement>(null);

  useEffect(() => receiveMenus((next) => setRequest((last) => ({ ...next, seq: (last?.seq ?? 0) + 1 }))), []);

  const close = (picked?: string) => {
    if (!request) return;
    setRequest(null);
    // The focus is back in place before the action runs: it may move it on purpose.
    if (request.returnFocus?.isConnected) request.returnFocus.focus({ preventScroll: true });
    if (picked !== undefined) request.onPick(picked);
  };
  const latestClose = useRef(close);
  latestClose.current = close;

  // Drawn unseen, measured, placed and only then shown.
  useLayoutEffect(() => {
    const element = box.current;
    if (!request || !element) return;
    showAt(element, request.x, request.y);
    menu.current?.focus({ preventScroll: true });
  }, [request]);

  useEffect(() => {
    if (!request) return;
    return closeWhenLeft(box.current, () => latestClose.current());
  }, [request]);

  if (!request) return null;
  return (
    <div ref={box} className={styles.floating}>
      <Menu key={request.seq} ref={menu} label="Actions" items={request.items} onClose={close} />
    </div>
  );
}
