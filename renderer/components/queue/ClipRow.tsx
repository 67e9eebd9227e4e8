import type { KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { shortcutLabel } from '../../lib/keys/shortcutLabels.ts';
import { openContextMenu } from '../../lib/menu/openContextMenu.ts';
import { Button } from '../controls/Button.tsx';
import { IconX } from '../controls/Icons.tsx';
import { ClipThumb } from '../files/ClipThumb.tsx';
import styles from './ClipRow.module.css';

interface ClipRowProps {
  path: string;
  name: string;
  /** The accessible name of the row as a button. */
  label: string;
  selected: boolean;
  done: boolean;
  /** Under the name. */
  status: ReactNode;
  onSelect: () => void;
  /** Null while the row can't be taken out. */
  onRemove: (() => void) | null;
  removeLabel: string;
  /** The row's tooltip; default: its name. */
  title?: string;
  /** Further lines. */
  children?: ReactNode;
}

const menuItems = (canRemove: boolean) => [
  { id: 'reveal', label: 'Show in folder' },
  {
    id: 'remove',
    label: 'Remove from the list',
    hint: shortcutLabel('delete'),
    danger: true,
    disabled: !canRemove,
  },
];

const rowButton = (row: Element | null | undefined): HTMLElement | null =>
  row?.querySelector<HTMLElement>('button') ?? null;

/** A video in a list: the row selects it, its cross or Delete takes it out. */
export function ClipRow(props: ClipRowProps) {
  const {
    path,
    name,
    label,
    selected,
    done,
    status,
    onSelect,
    onRemove,
    removeLabel,
    title = name,
    children,
  } = props;

  const removeFrom = (row: Element) => {
    if (!onRemove) return;
    // The next row takes the focus: it would fall back to the window with the row that held it.
    if (row.contains(document.activeElement))
      (rowButton(row.nextElementSibling) ?? rowButton(row.previousElementSibling))?.focus();
    onRemove();
  };

  const onKeyDown = (event: KeyboardEvent<HTMLLIElement>) => {
    const row = event.currentTarget;
    const neighbour = { ArrowDown: row.nextElementSibling, ArrowUp: row.previousElementSibling }[event.key];
    if (event.key === 'Delete' || event.key === 'Backspace') {
      // Held down, it would go on through the list, and only the last removal can be undone.
      if (!event.repeat) removeFrom(row);
    } else if (neighbour) rowButton(neighbour)?.focus();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  const onContextMenu = (event: MouseEvent<HTMLLIElement>) => {
    event.preventDefault();
    const row = event.currentTarget;
    // Scrolling a half-hidden row into view would close the menu at once.
    rowButton(row)?.focus({ preventScroll: true });
    const opened = openContextMenu(event, menuItems(onRemove !== null), (id) =>
      id === 'remove' ? removeFrom(row) : void lumvex().showItemInFolder(path),
    );
    if (opened && !selected) onSelect();
  };

  return (
    <li
      className={styles.row}
      data-selected={selected || undefined}
      onKeyDown={onKeyDown}
      onContextMenu={onContextMenu}
    >
      <button
        type="button"
        className={styles.select}
        aria-label={label}
        aria-pressed={selected}
        title={title}
        onClick={onSelect}
      />
      <ClipThumb path={path} done={done} />
      <span className={styles.text}>
        <span className={styles.name}>{name}</span>
        <span className={styles.status}>{status}</span>
        {children}
      </span>
      {onRemove && (
        <Button
          look="icon"
          className={styles.remove}
          title={removeLabel}
          aria-label={removeLabel}
          onClick={(event) => removeFrom(event.currentTarget.closest('li')!)}
        >
          <IconX size={12} />
        </Button>
      )}
    </li>
  );
}
