import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { openDiscord } from '../../lib/account/community.ts';
import { matchShortcut } from '../../lib/keys/matchShortcut.ts';
import { shortcutLabel } from '../../lib/keys/shortcutLabels.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { useShortcutsSheet } from '../../store/shell/useShortcutsSheet.ts';
import { Button } from '../controls/Button.tsx';
import { Menu } from '../menu/Menu.tsx';
import styles from './AccountMenu.module.css';
import { DiscordIcon } from './DiscordIcon.tsx';

export interface AccountMenuProps {
  onAccount: () => void;
  onHistory: () => void;
}

const initialsOf = (name: string): string =>
  name
    .split(/[\s@.]+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => word[0]?.toUpperCase())
    .join('');

/** The round button at the end of the title bar, and what it opens. */
export function AccountMenu({ onAccount, onHistory }: AccountMenuProps) {
  const user = useAuth((state) => state.user);
  const [openedBy, setOpenedBy] = useState<'pointer' | 'key' | null>(null);
  const isOpen = openedBy !== null;
  const area = useRef<HTMLDivElement>(null);
  const avatar = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isOpen) return;
    menu.current?.focus();
    const closeOutside = (event: PointerEvent) => {
      if (!area.current?.contains(event.target as Node)) setOpenedBy(null);
    };
    // Captured: a column's edge keeps its presses to itself.
    window.addEventListener('pointerdown', closeOutside, true);
    return () => window.removeEventListener('pointerdown', closeOutside, true);
  }, [isOpen]);

  const items = [
    { id: 'account', label: 'Account settings', run: onAccount },
    { id: 'history', label: 'Exported videos', run: onHistory },
    {
      id: 'shortcuts',
      label: 'Keyboard shortcuts',
      hint: shortcutLabel('shortcuts'),
      run: useShortcutsSheet.getState().openSheet,
    },
    { id: 'community', label: 'Join our Discord', hint: <DiscordIcon size={14} />, run: openDiscord },
    { id: 'sign-out', label: 'Sign out', danger: true, apart: true, run: useAuth.getState().signOut },
  ];

  const close = (picked?: string) => {
    setOpenedBy(null);
    avatar.current?.focus();
    void items.find(({ id }) => id === picked)?.run();
  };

  /** The one key that the menu names does what it says. */
  const onKeyDownCapture = (event: KeyboardEvent) => {
    if (matchShortcut(event) !== 'shortcuts') return;
    event.stopPropagation();
    close('shortcuts');
  };

  return (
    <div ref={area} className={styles.area}>
      <Button
        ref={avatar}
        look="icon"
        className={styles.avatar}
        title="Account"
        aria-label="Account"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        // Drawn by the style: read out, it would stand in the way of the button's name.
        data-initials={initialsOf(user?.name || user?.email || '') || '•'}
        onClick={({ detail }) => setOpenedBy(isOpen ? null : detail === 0 ? 'key' : 'pointer')}
      />
      {isOpen && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the menu inside is the control.
        <div
          className={styles.floating}
          onKeyDownCapture={onKeyDownCapture}
          // A press on the name would take the focus, and with it the keys, from the menu.
          onMouseDown={(event) => event.preventDefault()}
        >
          <div className={styles.head}>
            <strong>{user?.name || 'Account'}</strong>
            {user?.email && <span>{user.email}</span>}
          </div>
          <Menu ref={menu} label="Account" items={items} startsOnFirst={openedBy === 'key'} onClose={close} />
        </div>
      )}
    </div>
  );
}
