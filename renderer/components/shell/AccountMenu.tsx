import { useEffect, useRef, useState } from 'react';
import { openDiscord } from '../../lib/account/community.ts';
import { useAuth } from '../../store/useAuth.ts';
import { Button } from '../controls/Button.tsx';
import styles from './AccountMenu.module.css';
import { DiscordIcon } from './DiscordIcon.tsx';

export interface AccountMenuProps {
  onAccount: () => void;
  onHistory: () => void;
  onShortcuts: () => void;
}

const initialsOf = (name: string): string =>
  name
    .split(/[\s@.]+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => word[0]?.toUpperCase())
    .join('');

/** The round button at the end of the title bar, and what it opens. */
export function AccountMenu({ onAccount, onHistory, onShortcuts }: AccountMenuProps) {
  const user = useAuth((state) => state.user);
  const signOut = useAuth((state) => state.signOut);
  const [open, setOpen] = useState(false);
  const area = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!open) return;
    area.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus();
    const closeOutside = (event: MouseEvent) => {
      if (!area.current?.contains(event.target as Node)) setOpen(false);
    };
    window.addEventListener('mousedown', closeOutside);
    return () => window.removeEventListener('mousedown', closeOutside);
  }, [open]);

  const onMenuKey = (event: React.KeyboardEvent) => {
    const items = [...(area.current?.querySelectorAll<HTMLElement>('[role="menuitem"]') ?? [])];
    const at = items.indexOf(document.activeElement as HTMLElement);
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (event.key === 'Escape') {
      setOpen(false);
      area.current?.querySelector('button')?.focus();
    } else if (step) items[(at + step + items.length) % items.length]?.focus();
    else return;
    // The editor's own keys must not act as well.
    event.preventDefault();
    event.stopPropagation();
  };

  const item = (act: () => void) => ({
    type: 'button' as const,
    role: 'menuitem',
    tabIndex: -1,
    onClick: () => {
      setOpen(false);
      act();
    },
  });

  return (
    <div ref={area} className={styles.area}>
      <Button
        look="icon"
        className={styles.avatar}
        title="Account"
        aria-label="Account"
        aria-haspopup="menu"
        aria-expanded={open}
        // Drawn by the style: read out, it would stand in the way of the button's name.
        data-initials={initialsOf(user?.name || user?.email || '') || '•'}
        onClick={() => setOpen(!open)}
      />
      {open && (
        <div className={styles.menu}>
          <div className={styles.head}>
            <strong>{user?.name || 'Account'}</strong>
            {user?.email && <span>{user.email}</span>}
          </div>
          <div role="menu" aria-label="Account" onKeyDown={onMenuKey}>
            <button {...item(onAccount)}>Account settings</button>
            <button {...item(onHistory)}>Exported videos</button>
            <button {...item(onShortcuts)}>
              Keyboard shortcuts<kbd>?</kbd>
            </button>
            <button {...item(openDiscord)}>
              <i>
                <DiscordIcon size={14} />
              </i>
              Join our Discord
            </button>
            <button {...item(() => void signOut())} className={styles.signOut}>
              Sign out
            </button>
          </div>
        </div>
      )}
    </div>
  );
}
