/*
 * Fetches the host's File menu entries each time it opens and draws them as a menu with at most
 * one submenu beside it. `shown` holds the open menu and `inner` its submenu; an effect moves the
 * focus to whichever should have the keys. Picking an entry with a submenu opens that, while
 * picking any other closes everything, gives the focus back and sends the entry's id to the host.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { hostExtras } from '../../../bridge/client.ts';
import type { MenuEntry } from '../../../bridge/records/host.ts';
import { isMac } from '../../lib/keys/isMac.ts';
import { modalHoldsKeys } from '../../lib/keys/modalKeys.ts';
import { modalsOpen } from '../../store/shell/modalsOpen.ts';
import { Button } from '../controls/Button.tsx';
import { IconChevronRight } from '../controls/Icons.tsx';
import { Menu, type MenuItem } from '../menu/Menu.tsx';
import styles from './FileMenu.module.css';

/** "Shift+CmdOrCtrl+S" as it is written on this system. */
function keyLabel(accelerator: string): string {
  // Only Shift and the last part are read, and the command key is put in regardless:
  // "Shift+CmdOrCtrl+S" gives "⇧⌘S" on a Mac and "Ctrl+Shift+S" elsewhere.
  const [shift, key] = [accelerator.includes('Shift+'), accelerator.split('+').at(-1)];
  return isMac ? `${shift ? '⇧' : ''}⌘${key}` : `Ctrl+${shift ? 'Shift+' : ''}${key}`;
}

/**
 * An entry with a submenu shows an arrow in place of its key.
 */
const itemOf = ({ id, label, enabled, apart, accelerator, submenu }: MenuEntry): MenuItem => ({
  ...{ id, label, apart, disabled: !enabled, opensMenu: submenu !== undefined },
  hint: submenu ? <IconChevronRight size={12} /> : accelerator && keyLabel(accelerator),
});

interface Shown {
  entries: MenuEntry[];
  /** It has the keys, and starts on its first entry. */
  byKey: boolean;
}

/** The host's File menu, which no menu bar shows in our window. Opens by a press, and by F10. */
export function FileMenu() {
  // `returnFocus` is the element that had the focus before the menu opened.
  const [shown, setShown] = useState<(Shown & { returnFocus: Element | null }) | null>(null);
  const [inner, setInner] = useState<(Shown & { label: string; top: number }) | null>(null);
  const area = useRef<HTMLDivElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const innerMenu = useRef<HTMLDivElement>(null);

  // The focus goes back before the host is told, so the chosen action finds it where it was before
  // the menu.
  const close = (picked?: string) => {
    setShown(null);
    setInner(null);
    if (shown?.returnFocus instanceof HTMLElement) shown.returnFocus.focus();
    if (picked !== undefined) hostExtras().chooseMenuEntry(picked);
  };
  const toggle = async (byKey: boolean) => {
    if (shown) return close();
    // Read before the wait, as the focus may move until the entries arrive.
    const returnFocus = document.activeElement;
    const entries = await hostExtras().fileMenu();
    // Behind a dialog that has opened meanwhile it would get no keys, and stay when that closes.
    if (!modalHoldsKeys(modalsOpen())) setShown({ entries, byKey, returnFocus });
  };
  // The window listeners outlive the render that added them. Calling through this ref they reach
  // the newest closures; the F10 listener would otherwise keep the first `toggle`, for which the
  // menu is always closed.
  const latest = useRef({ toggle, close });
  latest.current = { toggle, close };

  useEffect(() => {
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      // Shift+F10 asks for a context menu.
      if (event.key !== 'F10' || event.shiftKey || event.repeat || modalHoldsKeys(modalsOpen())) return;
      event.preventDefault();
      void latest.current.toggle(true);
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, []);

  useEffect(() => {
    if (!shown) return;
    const closeOutside = ({ target }: Event) => {
      // When the window itself loses the focus, the target is no Node, so that closes the menu
      // too.
      if (!(target instanceof Node && area.current?.contains(target))) latest.current.close();
    };
    window.addEventListener('pointerdown', closeOutside, true);
    window.addEventListener('blur', closeOutside);
    return () => {
      window.removeEventListener('pointerdown', closeOutside, true);
      window.removeEventListener('blur', closeOutside);
    };
  }, [shown]);

  useEffect(() => {
    // A submenu opened by pointing leaves the keys with the outer menu. When a submenu goes, this
    // brings the focus back to the outer one.
    if (shown) (inner?.byKey ? innerMenu : menu).current?.focus();
  }, [shown, inner]);

  /** Answers whether the entry has a menu of its own. */
  const showInner = (id: string, byKey: boolean): boolean => {
    // An unknown id gives -1, which finds no entry and so closes any open submenu and answers
    // false.
    const index = shown?.entries.findIndex((entry) => entry.id === id) ?? -1;
    const { label = '', submenu } = shown?.entries[index] ?? {};
    // Relies on the menu drawing one button for each entry, in the same order; the submenu is then
    // placed level with its entry.
    const top = menu.current?.querySelectorAll('button')[index]?.offsetTop ?? 0;
    setInner(submenu ? { entries: submenu, label, top, byKey } : null);
    return submenu !== undefined;
  };

  const leaveInner = (event: KeyboardEvent) => {
    // Caught on the way down, before the inner menu sees the key, so Escape closes just the
    // submenu and not the whole menu.
    if (event.key !== 'ArrowLeft' && event.key !== 'Escape') return;
    event.stopPropagation();
    setInner(null);
  };

  return (
    <div ref={area} className={styles.area}>
      <Button
        look="icon"
        className={styles.opener}
        title="File (F10)"
        aria-haspopup="menu"
        aria-expanded={shown !== null}
        onClick={({ detail }) => void toggle(detail === 0)}
      >
        File
      </Button>
      {shown && (
        <div className={styles.floating}>
          <Menu
            ref={menu}
            label="File"
            items={shown.entries.map(itemOf)}
            startsOnFirst={shown.byKey}
            onPoint={(id) => showInner(id, false)}
            onClose={(picked) => (picked !== undefined && showInner(picked, true)) || close(picked)}
          />
          {inner && (
            <div className={styles.inner} style={{ top: inner.top }} onKeyDownCapture={leaveInner}>
              <Menu
                key={String(inner.byKey)}
                ref={innerMenu}
                label={inner.label}
                items={inner.entries.map(itemOf)}
                startsOnFirst={inner.byKey}
                onClose={close}
              />
            </div>
          )}
        </div>
      )}
    </div>
  );
}
