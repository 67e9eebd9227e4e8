/*
 * Lists the account's sessions and lets the user end them, one at a time or all others together.
 * One load fetches the sessions and this device's own token, and comparing the two decides which
 * row gets the badge and which get a button. The list is read again after each successful
 * sign-out, so what is shown comes from the server and not from a local guess.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { bareSessionToken, deviceLabel, fmtDate } from '../../lib/account/sessions.ts';
import { type AccountSession, api } from '../../lib/api/api.ts';
import { Button } from '../controls/Button.tsx';
import { StatusLine } from '../controls/StatusLine.tsx';
import styles from './Account.module.css';
import { useAttempt } from './useAttempt.ts';

/** Where the account is signed in, this device first. */
export function Sessions() {
  /** Null until the first answer. */
  const [sessions, setSessions] = useState<readonly AccountSession[] | null>(null);
  const [ownToken, setOwnToken] = useState('');
  const { status, attempt, refuse } = useAttempt();

  // Each request handles its own failure, so one can't discard the other's answer. If the list
  // fails, the sessions already shown stay and only a message appears; if the token fails, the
  // list is still shown.
  async function load(): Promise<void> {
    const [list, cookie] = await Promise.all([
      api.listSessions().catch(() => null),
      lumvex()
        .getSessionToken()
        .catch(() => ''),
    ]);
    setOwnToken(bareSessionToken(cookie));
    if (Array.isArray(list)) setSessions(list);
    else refuse("Couldn't load your sessions.");
  }
  // Lets the effect call `load` without naming it as a dependency, so it runs on mount and not
  // after each draw.
  const loadFirst = useEffectEvent(load);
  useEffect(() => void loadFirst(), []);

  // Waits for the reload as well, and gives no success text: the row's disappearance is the
  // answer.
  const revoke = (token: string) =>
    attempt(() => api.revokeSession(token).then(load), "Couldn't revoke that session.");
  // Here the reload isn't waited for, so the message doesn't depend on how long the list takes.
  const revokeOthers = () =>
    attempt(async () => {
      await api.revokeOtherSessions();
      void load();
      return 'Signed out of other devices.';
    }, "Couldn't sign out other devices.");

  // If no token matches this device, `own` is empty and each row gets a Revoke button. Before the
  // first answer both lists are empty, but the "No active sessions" note stays away, as it needs a
  // loaded list of length 0.
  const others = sessions?.filter(({ token }) => token !== ownToken) ?? [];
  const own = sessions?.filter(({ token }) => token === ownToken) ?? [];
  return (
    <>
      {sessions?.length === 0 && <p className={styles.note}>No active sessions found.</p>}
      <ul className={styles.stack}>
        {[...own, ...others].map(({ token, userAgent, createdAt, ipAddress }) => (
          <li key={token} className={styles.line}>
            <div>
              <b>{deviceLabel(userAgent)}</b>
              <p className={styles.hint}>{[fmtDate(createdAt), ipAddress].filter(Boolean).join(' · ')}</p>
            </div>
            {token === ownToken ? (
              <span className={styles.badge}>This device</span>
            ) : (
              <Button onClick={() => void revoke(token)}>Revoke</Button>
            )}
          </li>
        ))}
      </ul>
      {others.length > 0 && (
        <div>
          <Button onClick={() => void revokeOthers()}>Sign out all other devices</Button>
        </div>
      )}
      <StatusLine status={status} />
    </>
  );
}
