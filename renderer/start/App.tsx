import { useEffect } from 'react';
import type { ProjectMode } from '../../shared/records/projectFile.ts';
import { Account } from '../components/account/Account.tsx';
import { Login } from '../components/account/Login.tsx';
import { VerifyEmailBanner } from '../components/account/VerifyEmailBanner.tsx';
import { ConfirmDialog } from '../components/dialogs/ConfirmDialog.tsx';
import { Toast } from '../components/dialogs/Toast.tsx';
import { ExportDialog } from '../components/exports/ExportDialog.tsx';
import { History } from '../components/exports/History.tsx';
import { RenderProgress } from '../components/exports/RenderProgress.tsx';
import { MessageStack } from '../components/shell/MessageStack.tsx';
import { ShortcutsSheet } from '../components/shell/ShortcutsSheet.tsx';
import { TitleBar } from '../components/shell/TitleBar.tsx';
import { useScreenKeys } from '../components/shell/useEditorKeys.ts';
import { BuyTokens } from '../components/shop/BuyTokens.tsx';
import { ScheduleDialog } from '../components/social/ScheduleDialog.tsx';
import { useAuth } from '../store/account/useAuth.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import { installProjectBridge } from '../store/projects/installProjects.ts';
import { showShop, useScreen } from '../store/shell/useScreen.ts';
import styles from './App.module.css';
import { MODES } from './modes/modes.ts';
import { useAppEvents } from './useAppEvents.ts';

const BESIDE_EDITOR = { buy: BuyTokens, account: Account, history: History };

function exportRowsOf(mode: ProjectMode) {
  const { ExportRows } = MODES[mode];
  return ExportRows && <ExportRows />;
}

function SignedIn() {
  const { screen, show } = useScreen();
  const { Screen, ActionBar, hasOwnProgress } = MODES[useEditor((state) => state.mode)];
  const toEditor = () => show('editor');
  const isEditor = screen === 'editor';
  const Beside = screen === 'editor' ? null : BESIDE_EDITOR[screen];
  useEffect(installProjectBridge, []);
  useScreenKeys(isEditor ? null : toEditor);
  return (
    <div className={styles.layout}>
      <TitleBar onBuy={showShop} onAccount={() => show('account')} onHistory={() => show('history')}>
        {isEditor && <ActionBar />}
      </TitleBar>
      {Beside ? <Beside onClose={toEditor} /> : <Screen />}
      {isEditor && !hasOwnProgress && <RenderProgress />}
      <ScheduleDialog />
      <ExportDialog rowsOf={exportRowsOf} />
      <ShortcutsSheet />
    </div>
  );
}

/** The root: nothing but the sign-in screen until an account is known. */
export function App() {
  const isKnown = useAppEvents();
  const isSignedIn = useAuth((state) => state.user !== null);
  const isEditor = useScreen((state) => state.screen === 'editor');
  // The sign-in screen would flash up before everybody who is signed in.
  if (!isSignedIn && !isKnown) return null;
  return (
    <>
      {isSignedIn ? <SignedIn /> : <Login />}
      {/* Signing out keeps the work. Closing the window and another account's sign-in ask about it. */}
      <ConfirmDialog />
      <MessageStack>
        <VerifyEmailBanner hidden={!isEditor} />
        {isSignedIn && Object.entries(MODES).map(([mode, { Alert }]) => Alert && <Alert key={mode} />)}
        <Toast />
      </MessageStack>
    </>
  );
}
