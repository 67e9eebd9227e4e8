/*
 * Shows a reminder to verify the address, with a link that sends the email again. The last press,
 * with its user, outcome and time, is the state from which the note and the button are worked out
 * on each draw. Since that view depends on the clock, a timer redraws the banner when the pause
 * after a sent email is over.
 */
import { useEffect, useState } from 'react';
import {
  keepPress,
  RESEND_AGAIN_MS,
  RESEND_LABEL,
  type ResendPress,
  resendView,
  showsVerifyBanner,
  VERIFY_BANNER_TEXT,
  VERIFY_SHOP_TEXT,
} from '../../lib/account/verification.ts';
import { resendVerificationEmail } from '../../store/account/resendVerificationEmail.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { Button } from '../controls/Button.tsx';
import styles from './VerifyEmailBanner.module.css';

interface VerifyEmailBannerProps {
  /** Keeps what was pressed. */
  hidden?: boolean;
  /** The shop's line instead of the floating notice. */
  inline?: boolean;
}

/** Asks a user with an unverified address to verify it. */
export function VerifyEmailBanner({ hidden = false, inline = false }: VerifyEmailBannerProps) {
  const user = useAuth((state) => state.user);
  const canUseAi = useAuth((state) => state.canUseAi);
  const [lastPress, setLastPress] = useState<ResendPress | null>(null);
  const [isSending, setIsSending] = useState(false);
  // The number itself is never read; changing it only forces a new draw.
  const [, drawAgain] = useState(0);
  const shows = showsVerifyBanner(user, canUseAi);
  const press = keepPress(lastPress, shows, user?.id);
  // Setting state while drawing makes React draw again at once. The comparison ends this as soon
  // as `keepPress` returns the very object it was given.
  if (press !== lastPress) setLastPress(press);

  // Only a sent email starts the wait. If the pause were 60 000 ms and the press 10 000 ms old,
  // the timer would run for 50 000 ms; a pause already over gives 0, not a negative delay.
  useEffect(() => {
    if (press?.outcome !== 'sent') return;
    const timer = setTimeout(
      () => drawAgain((count) => count + 1),
      Math.max(0, press.at + RESEND_AGAIN_MS - Date.now()),
    );
    return () => clearTimeout(timer);
  }, [press]);

  // Must come after the hooks, which have to run on each draw. A hidden banner stays mounted, so
  // its press and timer live on.
  if (!user || !shows || hidden) return null;

  const resend = async () => {
    setIsSending(true);
    // Removes the note of the previous attempt while the new one is under way.
    setLastPress(null);
    const outcome = await resendVerificationEmail(user.email);
    // `user` is the one from the moment of the press, so the outcome is filed under whoever asked,
    // even if the account changes meanwhile.
    setLastPress({ userId: user.id, outcome, at: Date.now() });
    setIsSending(false);
  };

  const { note, button } = resendView(press, Date.now());
  return (
    <div role="status" className={inline ? styles.line : styles.notice}>
      <span>{inline ? VERIFY_SHOP_TEXT : VERIFY_BANNER_TEXT}</span>
      {note && <span className={styles.note}>{note}</span>}
      {button && (
        <Button look="link" disabled={isSending} onClick={() => void resend()}>
          {isSending ? 'Sending…' : RESEND_LABEL}
        </Button>
      )}
    </div>
  );
}
