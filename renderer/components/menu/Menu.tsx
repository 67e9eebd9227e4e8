import { Fragment, type KeyboardEvent, type ReactNode, type Ref, useId, useState } from 'react';
import type { ContextMenuItem } from '../../lib/menu/menuItem.ts';
import { firstEnabled, menuKeyAction } from '../../lib/menu/menuKeys.ts';
import styles from './Menu.module.css';

export interface MenuItem extends Omit<ContextMenuItem, 'hint'> {
  hint?: ReactNode;
  /** A line parts it from the items before. */
  apart?: boolean;
  /** Picking it, also with the right arrow, shows a further menu. */
  opensMenu?: boolean;
}

interface MenuProps {
  label: string;
  items: readonly MenuItem[];
  /** False: no item is marked until the pointer or a key reaches one. */
  startsOnFirst?: boolean;
  /** With the id of the item that was picked, if one was. */
  onClose: (picked?: string) => void;
  /** The pointer has reached another item. */
  onPoint?: (id: string) => void;
  /** Whoever shows the menu gives it the focus. */
  ref: Ref<HTMLDivElement>;
}

/** A list of actions for pointer and keys. While it has the focus, no key of the editor gets past it. */
export function Menu({ label, items, startsOnFirst = true, onClose, onPoint, ref }: MenuProps) {
  const [active, setActive] = useState((startsOnFirst ? firstEnabled(items) : null) ?? -1);
  const id = useId();

  const pick = (index: number) => {
    const item = items[index];
    if (item && !item.disabled) onClose(item.id);
  };

  const point = (index: number) => {
    const item = items[index];
    if (!item || item.disabled || index === active) return;
    setActive(index);
    onPoint?.(item.id);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const isInward = event.key === 'ArrowRight' && items[active]?.opensMenu;
    const action = isInward ? ({ kind: 'activate' } as const) : menuKeyAction(event, active, items);
    if (action.kind === 'pass') return;
    event.preventDefault();
    event.stopPropagation();
    if (action.kind === 'close') onClose();
    if (action.kind === 'activate') pick(active);
    if (action.kind === 'move') setActive(action.index);
  };

  return (
    <div
      ref={ref}
      id={id}
      role="menu"
      aria-label={label}
      aria-activedescendant={active >= 0 ? `${id}-i${active}` : undefined}
      tabIndex={-1}
      className={styles.menu}
      onKeyDown={onKeyDown}
      onContextMenu={(event) => event.preventDefault()}
    >
      {items.map((item, index) => (
        <Fragment key={item.id}>
          {item.apart && <hr />}
          <button
            id={`${id}-i${index}`}
            type="button"
            role="menuitem"
            tabIndex={-1}
            aria-haspopup={item.opensMenu ? 'menu' : undefined}
            aria-disabled={item.disabled || undefined}
            title={item.disabledReason ?? item.title}
            data-danger={item.danger || undefined}
            data-active={index === active || undefined}
            className={styles.item}
            // The container keeps the focus, and with it the keys.
            onMouseDown={(event) => event.preventDefault()}
            onPointerMove={() => point(index)}
            onClick={() => pick(index)}
          >
            <span className={styles.label}>{item.label}</span>
            {item.hint && <span className={styles.hint}>{item.hint}</span>}
          </button>
        </Fragment>
      ))}
    </div>
  );
}
