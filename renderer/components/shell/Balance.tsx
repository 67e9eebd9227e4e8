/*
 * Shows the token balance from the account store, marks it when it may be out of date, and offers
 * a purchase except to the demo account.
 */
import { DEMO_USER_EMAIL } from '../../../shared/account/demoUser.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { Button } from '../controls/Button.tsx';
import styles from './Balance.module.css';

/** How many tokens the account holds, with the way to more. */
export function Balance({ onBuy }: { onBuy: () => void }) {
  const balance = useAuth((state) => state.balance);
  const stale = useAuth((state) => state.stale);
  // Matters only while `stale` is set: it then joins the tooltip and turns "out of date" into
  // "offline".
  const trouble = useAuth((state) => state.trouble);
  const isDemo = useAuth((state) => state.user?.email === DEMO_USER_EMAIL);
  // The fixed locale groups digits alike on every system: 12500 reads "12,500".
  return (
    <div className={styles.balance}>
      <span title={stale ? `This may be out of date. ${trouble ?? ''}`.trim() : undefined}>
        <b className="num">{balance.toLocaleString('en-GB')}</b> tokens
        {stale && (trouble ? ' · offline' : ' · out of date')}
      </span>
      {!isDemo && (
        <Button title="Buy more tokens" onClick={onBuy}>
          Buy
        </Button>
      )}
    </div>
  );
}
