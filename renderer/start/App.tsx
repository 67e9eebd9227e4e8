import { Login } from '../components/account/Login.tsx';
import { ConfirmDialog } from '../components/dialogs/ConfirmDialog.tsx';
import { Toast } from '../components/dialogs/Toast.tsx';
import { MessageStack } from '../components/shell/MessageStack.tsx';
import { TitleBar } from '../components/shell/TitleBar.tsx';
import { useAuth } from '../store/useAuth.ts';
import { useScreen } from '../store/useScreen.ts';
import styles from './App.module.css';
import { useAppEvents } from './useAppEvents.ts';

function SignedIn() {
  const show = useScreen((state) => state.show);
  return (
    <div className={styles.layout}>
      <TitleBar
        onBuy={() => show('buy')}
        onAccount={() => show('account')}
        onHistory={() => show('history')}
        onShortcuts={() => {}}
      />
    </div>
  );
}

/** The root: nothing but the sign-in screen until an account is known. */
export function App() {
  useAppEvents();
  const isSignedIn = useAuth((state) => state.user !== null);
  return (
    <>
      {isSignedIn ? <SignedIn /> : <Login />}
      <ConfirmDialog />
      <MessageStack>
        <Toast />
      </MessageStack>
    </>
  );
}
