import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { firstEnabled, menuKeyAction } from '../../lib/menu/menuKeys.ts';
import { type MenuRequest, receiveMenus } from '../../lib/menu/openContextMenu.ts';
import { placeMenu } from '../../lib/menu/placeMenu.ts';
import { swallowNextClick } from '../../lib/menu/swallowNextClick.ts';
import styles from './ContextMenu.module.css';

/** The page's one context menu; `openContextMenu` raises it. */
export function ContextMenu() {
  const [request, setRequest] = useState<MenuRequest | null>(null);
  const [active, setActive] = useState(-1);
  const menu = useRef<HTMLDivElement>(null);
  const id = useId();

  useEffect(
    () =>
      receiveMenus((next) => {
        setRequest(next);
        setActive(firstEnabled(next.items) ?? -1);
      }),
    [],
  );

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
    const element = menu.current;
    if (!request || !element) return;
    const { offsetWidth, offsetHeight } = element;
    const { left, top } = placeMenu(request.x, request.y, offsetWidth, offsetHeight, {
      width: window.innerWidth,
      height: window.innerHeight,
    });
    Object.assign(element.style, { left: `${left}px`, top: `${top}px`, visibility: 'visible' });
    element.focus({ preventScroll: true });
  }, [request]);

  useEffect(() => {
    if (!request) return;
    const closeNow = () => latestClose.current();
    const onPress = (event: PointerEvent) => {
      if (menu.current?.contains(event.target as Node)) return;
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
  const { items } = request;

  const pick = (index: number) => {
    const item = items[index];
    if (item && !item.disabled) close(item.id);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const action = menuKeyAction(event, active, items);
    if (action.kind === 'pass') return;
    event.preventDefault();
    event.stopPropagation();
    if (action.kind === 'close') close();
    if (action.kind === 'activate') pick(active);
    if (action.kind === 'move') setActive(action.index);
  };

  return (
    <div
      ref={menu}
      role="menu"
      aria-label="Actions"
      aria-activedescendant={active >= 0 ? `${id}-i${active}` : undefined}
      tabIndex={-1}
      className={styles.menu}
      onKeyDown={onKeyDown}
      onContextMenu={(event) => event.preventDefault()}
    >
      {items.map((item, index) => (
        <button
          key={item.id}
          id={`${id}-i${index}`}
          type="button"
          role="menuitem"
          tabIndex={-1}
          aria-disabled={item.disabled || undefined}
          title={item.disabledReason ?? item.title}
          className={[styles.item, item.danger && styles.danger, index === active && styles.active]
            .filter(Boolean)
            .join(' ')}
          // The container keeps the focus, and with it the keys.
          onMouseDown={(event) => event.preventDefault()}
          onPointerMove={() => !item.disabled && setActive(index)}
          onClick={() => pick(index)}
        >
          <span className={styles.label}>{item.label}</span>
          {item.hint && <kbd>{item.hint}</kbd>}
        </button>
      ))}
    </div>
  );
}
