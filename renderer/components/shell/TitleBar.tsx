import type { ReactNode } from 'react';
import { openDiscord } from '../../lib/account/community.ts';
import { UndoRedo } from '../actions/UndoRedo.tsx';
import { Button } from '../controls/Button.tsx';
import { FileMenu } from '../projects/FileMenu.tsx';
import { ProjectName } from '../projects/ProjectName.tsx';
import { AccountMenu, type AccountMenuProps } from './AccountMenu.tsx';
import { Balance } from './Balance.tsx';
import { DiscordIcon } from './DiscordIcon.tsx';
import { StepRail } from './StepRail.tsx';
import styles from './TitleBar.module.css';

interface TitleBarProps extends AccountMenuProps {
  onBuy: () => void;
  /** The action bar of the current mode. */
  children?: ReactNode;
}

/** Runs across the top of every signed-in screen. */
export function TitleBar({ onBuy, children, ...account }: TitleBarProps) {
  return (
    <header className={styles.bar}>
      <h1 className={styles.word}>Tessary</h1>
      <FileMenu />
      <ProjectName />
      <StepRail />
      {/* Apart from the action bar, whose widths change with a step: the next press on "Undo" would hit "Redo". */}
      {children && <UndoRedo />}
      <div className={styles.gap} />
      {children}
      {children && <i className={styles.divider} />}
      <Balance onBuy={onBuy} />
      <Button look="icon" title="Join our Discord" aria-label="Join our Discord" onClick={openDiscord}>
        <DiscordIcon />
      </Button>
      <AccountMenu {...account} />
    </header>
  );
}
