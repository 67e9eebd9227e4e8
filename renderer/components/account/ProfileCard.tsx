/*
 * Shows the user's name, address and token balance, of which only the name can be edited. The
 * typed text is local, while the saved name comes from the auth store; a save goes to the server,
 * then refreshes the store so that the two agree again. While it is not known whether there is a
 * password, the hint under the address stays empty.
 */
import { type FormEvent, useState } from 'react';
import { api } from '../../lib/api/api.ts';
import { plural } from '../../lib/format/plural.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { Button } from '../controls/Button.tsx';
import fields from '../controls/field.module.css';
import { StatusLine } from '../controls/StatusLine.tsx';
import styles from './Account.module.css';
import { AccountCard, Setting } from './AccountCard.tsx';
import { useAttempt } from './useAttempt.ts';

export function ProfileCard({ hasPassword }: { hasPassword: boolean | null }) {
  const { user, balance, refresh } = useAuth();
  const savedName = user?.name ?? '';
  // Takes the saved name only on the first draw; a later change in the store doesn't overwrite
  // what is being typed.
  const [typed, setTyped] = useState(savedName);
  const { status, isBusy, attempt } = useAttempt();
  // Spaces at the ends don't count: with "Ann" saved, typing " Ann " leaves the save button off,
  // and so does typing only spaces.
  const name = typed.trim();

  const save = (event: FormEvent) => {
    event.preventDefault();
    void attempt(async () => {
      await api.updateProfile(name);
      // Waited for, so that by the time "Saved." is returned the store has been asked for the new
      // name, which turns the button off again once it matches.
      await refresh();
      return 'Saved.';
    }, "Couldn't save your name.");
  };

  return (
    <AccountCard title="Profile">
      <Setting label="Display name">
        <form className={styles.line} onSubmit={save}>
          <input
            className={fields.field}
            aria-label="Display name"
            placeholder="Your name"
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
          <Button type="submit" disabled={!name || name === savedName || isBusy}>
            {isBusy ? 'Saving…' : 'Save'}
          </Button>
        </form>
        <StatusLine status={status} />
      </Setting>
      <Setting label="Email">
        <input className={fields.field} aria-label="Email" value={user?.email ?? ''} readOnly disabled />
        <p className={styles.hint}>
          {hasPassword !== null && (hasPassword ? 'Email & password sign-in' : 'Signed in with Google')}
        </p>
      </Setting>
      <Setting label="Token balance">
        <b className="num">{plural(balance, 'token', 'tokens')}</b>
      </Setting>
    </AccountCard>
  );
}
