/*
 * Changes the password through a form whose fields keep their own values and are read only on
 * submit. Two checks run before anything is sent, and their refusals use the same status line as
 * the request's result. The button stays off until the parent knows that there is a password to
 * change.
 */
import type { FormEvent } from 'react';
import { MIN_PASSWORD_LENGTH } from '../../../shared/account/password.ts';
import { api } from '../../lib/api/api.ts';
import { Button } from '../controls/Button.tsx';
import fields from '../controls/field.module.css';
import { StatusLine } from '../controls/StatusLine.tsx';
import styles from './Account.module.css';
import { useAttempt } from './useAttempt.ts';

/**
 * Each `name` is the key under which `submit` reads the field, so the two must change together.
 * Apart from `label`, the properties go straight onto the input.
 */
const FIELDS = [
  { name: 'current', label: 'Current password', autoComplete: 'current-password' },
  { name: 'next', label: 'New password (min 8 characters)', autoComplete: 'new-password' },
  { name: 'confirm', label: 'Confirm new password', autoComplete: 'new-password' },
];

export function PasswordForm({
  isReady,
  onOthersSignedOut,
}: {
  isReady: boolean;
  onOthersSignedOut(): void;
}) {
  const { status, isBusy, attempt, refuse } = useAttempt();

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // Kept now because `currentTarget` is cleared once the event has been handled, and the reset
    // comes after an await.
    const form = event.currentTarget;
    // A copy of the values at this moment: typing during the request doesn't change what is sent,
    // and the reset below doesn't empty it.
    const typed = new FormData(form);
    const next = String(typed.get('next'));
    if (next !== typed.get('confirm')) return refuse("New passwords don't match.");
    if (next.length < MIN_PASSWORD_LENGTH) return refuse('New password must be at least 8 characters.');
    void attempt(async () => {
      // An unchecked box is absent from the form data, so `has` tells whether it was ticked.
      await api.changePassword(String(typed.get('current')), next, typed.has('others'));
      // Reached only after the server accepted the change; a failure leaves the typed passwords in
      // the form.
      form.reset();
      if (typed.has('others')) onOthersSignedOut();
      return 'Password changed.';
    }, "Couldn't change password — check your current password.");
  };

  return (
    <form className={styles.stack} onSubmit={submit}>
      {FIELDS.map(({ label, ...field }) => (
        <input
          key={field.name}
          className={fields.field}
          type="password"
          required
          aria-label={label}
          placeholder={label}
          {...field}
        />
      ))}
      <div className={styles.line}>
        <label className={fields.check}>
          <input type="checkbox" name="others" />
          Sign out other devices
        </label>
        <Button type="submit" disabled={isBusy || !isReady}>
          {isBusy ? 'Changing…' : 'Change password'}
        </Button>
      </div>
      <StatusLine status={status} />
    </form>
  );
}
