/*
 * Shows a floating list of people at a given point and hands the choice back to whoever asked. A
 * request arrives through the receiver slot, is stored with a running number and mounts a keyed
 * inner component, which builds the rows, takes the focus and answers both keys and pointer.
 * Choosing a person closes the list first and then calls the request's callback, while the row for
 * a new person turns into a text field in place. One request is held at a time, so a later one
 * replaces the list that is open.
 */
import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import { pickerKeyAction } from '../../../lib/street/people/pickerKeys.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { IconCheck, IconPlus } from '../../controls/Icons.tsx';
import { TextField } from '../../controls/TextField.tsx';
import floating from '../../menu/ContextMenu.module.css';
import { closeWhenLeft, showAt } from '../../menu/floatingBox.ts';
import menu from '../../menu/Menu.module.css';
import { type OpenedPicker, receivePersonPickers } from './openPersonPicker.ts';
import styles from './PersonPicker.module.css';

/**
 * `id` is null for both the nobody row and the new row, so code that must tell these two apart has
 * to look at `kind`.
 */
interface Row {
  kind: 'person' | 'nobody' | 'new';
  id: string | null;
  label: string;
  color?: string;
}

function useRows({ exclude = [], allowNobody = false, allowNew = true }: OpenedPicker): Row[] {
  const rows = useStreet((state) => state.people)
    .filter(({ id }) => !exclude.includes(id))
    .map(({ id, name, color }): Row => ({ kind: 'person', id, label: name, color: paletteColor(color) }));
  if (allowNobody) rows.push({ kind: 'nobody', id: null, label: 'Nobody speaking' });
  if (allowNew) rows.push({ kind: 'new', id: null, label: 'New person…' });
  return rows;
}

function OpenPicker({ request, onClosed }: { request: OpenedPicker; onClosed(): void }) {
  const rows = useRows(request);
  // The null check matters: when nobody is current, `request.current` is null too and would
  // otherwise match the nobody row and the new row alike.
  const isCurrent = ({ id }: Row): boolean => id !== null && id === request.current;
  // `findIndex` gives -1 when no row is current, which the clamp turns into the first row; a
  // current person in third place gives 2.
  const initialPickerIndex = Math.max(0, rows.findIndex(isCurrent));
  const [active, setActive] = useState(initialPickerIndex);
  const [naming, setNaming] = useState(false);
  const [name, setName] = useState('');
  const box = useRef<HTMLDivElement>(null);
  const id = useId();

  function close(): void {
    onClosed();
    if (request.returnFocus instanceof HTMLElement) request.returnFocus.focus({ preventScroll: true });
  }

  // Closing comes first, so the focus is already back where it was when the callback runs and is
  // free to move it elsewhere.
  function pick(personId: string | null): void {
    close();
    request.onPick(personId);
  }

  function activate(row: Row | undefined): void {
    if (row?.kind === 'new') setNaming(true);
    else if (row) pick(row.id);
  }

  function submitNewPerson(): void {
    const typed = name.trim();
    // A blank name does nothing and leaves the field open.
    if (!typed) return;
    close();
    if (request.onNew) request.onNew(typed);
    else request.onPick(useStreet.getState().addPerson(typed));
  }

  function onKeyDown(event: KeyboardEvent): void {
    // The helper decides from the key, the mode and the highlighted row. A `pass` leaves the event
    // untouched, so it still bubbles to handlers further up; every other action stops it here.
    const action = pickerKeyAction(event.key, naming, active, rows.length);
    if (action.kind === 'pass') return;
    event.stopPropagation();
    // Typing needs the browser's default to reach the field, so this returns before
    // `preventDefault`. The same goes for keys of an input method, where Enter confirms a
    // composition and must not submit the name.
    if (action.kind === 'type' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (action.kind === 'back') setNaming(false);
    if (action.kind === 'submit') submitNewPerson();
    if (action.kind === 'close') close();
    if (action.kind === 'activate') activate(rows[active]);
    if (action.kind === 'move') setActive(action.index);
  }

  // Runs before the browser paints, so the box isn't seen in the wrong place. It runs again when
  // `naming` flips, because a row and the field then swap places and the focus has to move into
  // the input, or back to the box.
  useLayoutEffect(() => {
    const element = box.current!;
    showAt(element, request.x, request.y);
    (naming ? element.querySelector('input')! : element).focus({ preventScroll: true });
  }, [request, naming]);
  // Without a dependency list this is set up anew after every render, which keeps it on the latest
  // `close`.
  useEffect(() => closeWhenLeft(box.current, close));

  return (
    <div
      ref={box}
      role="menu"
      aria-label={request.title}
      aria-activedescendant={!naming && rows[active] ? `${id}-${active}` : undefined}
      tabIndex={-1}
      className={`${floating.floating} ${menu.menu} ${styles.picker}`}
      onKeyDown={onKeyDown}
      onContextMenu={(event) => event.preventDefault()}
    >
      <p className={styles.title}>{request.title}</p>
      {rows.map((row, index) =>
        row.kind === 'new' && naming ? (
          <TextField
            key="name"
            placeholder="Name"
            aria-label="Name"
            value={name}
            onChange={(event) => setName(event.target.value)}
            onPointerDown={(event) => event.stopPropagation()}
          />
        ) : (
          <button
            key={row.id ?? row.kind}
            id={`${id}-${index}`}
            type="button"
            role="menuitem"
            tabIndex={-1}
            aria-current={isCurrent(row) || undefined}
            data-active={(index === active && !naming) || undefined}
            className={`${menu.item} ${styles.row}`}
            onMouseDown={(event) => event.preventDefault()}
            onPointerMove={() => setActive(index)}
            onClick={() => activate(row)}
          >
            <i className={styles.dot} data-kind={row.kind} style={{ background: row.color }}>
              {row.kind === 'new' && <IconPlus size={12} />}
            </i>
            <span className={menu.label}>{row.label}</span>
            {isCurrent(row) && <IconCheck size={12} />}
          </button>
        ),
      )}
    </div>
  );
}

/** The one list in which the user says who somebody is; `openPersonPicker` raises it. */
export function PersonPicker() {
  // Counted, so that a new request starts with fresh state.
  const [request, setRequest] = useState<(OpenedPicker & { seq: number }) | null>(null);
  // The first request gets 1 and one that replaces it gets 2, so the key changes and the list
  // remounts. After a close the count starts at 1 again, which does no harm because the old list
  // has unmounted by then.
  useEffect(
    () => receivePersonPickers((next) => setRequest((last) => ({ ...next, seq: (last?.seq ?? 0) + 1 }))),
    [],
  );
  return request && <OpenPicker key={request.seq} request={request} onClosed={() => setRequest(null)} />;
}
