/*
 * Lays out the account screen and holds the two things its cards share: whether the account has a
 * password, and how often other devices were signed out from here. The first decides between the
 * password form and a note, and also goes to the profile card. The second links the password form
 * to the session list, which reloads when the count changes.
 */
import { useEffect, useState } from 'react';
import { serverTrouble } from '../../lib/account/serverTrouble.ts';
import { api } from '../../lib/api/api.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { ScreenFrame } from '../shell/ScreenFrame.tsx';
import styles from './Account.module.css';
import { AccountCard, Setting } from './AccountCard.tsx';
import { DiagnosticsCard } from './DiagnosticsCard.tsx';
import { PasswordForm } from './PasswordForm.tsx';
import { ProfileCard } from './ProfileCard.tsx';
import { Sessions } from './Sessions.tsx';
import { VocabularyCard } from './VocabularyCard.tsx';

export function Account({ onClose }: { onClose(): void }) {
  /** Null while it is not known. */
  const [hasPassword, setHasPassword] = useState<boolean | null>(null);
  // Serves only as the key of the session list: a new number mounts a fresh list, which loads
  // itself again.
  const [signOuts, setSignOuts] = useState(0);

  // Selects a boolean and not the text, so a change of wording neither redraws the screen nor runs
  // the effect again.
  const isServerAway = useAuth((state) => state.trouble !== null);

  // A failed request sets `trouble`, which flips `isServerAway` and makes this effect return
  // early; once the trouble is cleared it flips back and the accounts are asked for again. Until
  // an answer comes, the form is shown but not ready.
  useEffect(() => {
    if (isServerAway) return;
    api.listAccounts().then(
      (accounts) => setHasPassword(accounts.some(({ providerId }) => providerId === 'credential')),
      // Once the server is back, this is asked again.
      (error) => useAuth.setState({ trouble: serverTrouble(error) }),
    );
  }, [isServerAway]);

  return (
    <ScreenFrame title="Account" onClose={onClose}>
      <ProfileCard hasPassword={hasPassword} />
      <AccountCard title="Security">
        <Setting label="Password">
          {hasPassword === false ? (
            <p className={styles.note}>You sign in with Google — there's no password to manage here.</p>
          ) : (
            <PasswordForm
              isReady={hasPassword === true}
              onOthersSignedOut={() => setSignOuts(signOuts + 1)}
            />
          )}
        </Setting>
        <Setting label="Active sessions">
          {/* Signing the others out also gives this device a new session, so both are read again. */}
          <Sessions key={signOuts} />
        </Setting>
      </AccountCard>
      <VocabularyCard />
      <DiagnosticsCard />
    </ScreenFrame>
  );
}
