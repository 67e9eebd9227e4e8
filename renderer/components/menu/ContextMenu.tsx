import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type MenuRequest, receiveMenus } from '../../lib/menu/openContextMenu.ts';
import { placeMenu } from '../../lib/menu/placeMenu.ts';
import { swallowNextClick } from '../../lib/menu/swallowNextClick.ts';
import styles from './ContextMenu.module.css';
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
    const { offsetWidth, offsetHeight } = element;
    const { left, top } = placeMenu(request.x, request.y, offsetWidth, offsetHeight, {
      width: window.innerWidth,
      height: window.innerHeight,
    });
    Object.assign(element.style, { left: `${left}px`, top: `${top}px`, visibility: 'visible' });
    menu.current?.focus({ preventScroll: true });
  }, [request]);

  useEffect(() => {
    if (!request) return;
    const closeNow = () => latestClose.current();
    const onPress = (event: PointerEvent) => {
      if (box.current?.contains(event.target as Node)) return;
      event.stopPropagation();
      event.preventDefault();
      if (event.button === 0) swallowNextClick(event.timeStamp);
      closeNow();
    };
    window.addEventListener('pointerdown', onPress, true);
    window.addEventListener('scroll', closeNow, true);
    window.addEventListener('blur', closeNow);
    window.addEventListener('resize', closeNow);
    return () => {
      window.removeEventListener('pointerdown', onPress, true);
      window.removeEventListener('scroll', closeNow, true);
      window.removeEventListener('blur', closeNow);
      window.removeEventListener('resize', closeNow);
    };
  }, [request]);

  if (!request) return null;
  return (
    <div ref={box} className={styles.floating}>
      <Menu key={request.seq} ref={menu} label="Actions" items={request.items} onClose={close} />
    </div>
  );
}
