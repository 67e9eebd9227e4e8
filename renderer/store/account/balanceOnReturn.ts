import { DEMO_USER_EMAIL } from '../../../shared/account/demoUser.ts';
import { atMostEvery } from '../../../shared/general/atMostEvery.ts';
import { awaitedBalance, forgetPurchase } from '../../lib/account/purchase.ts';
import { useAuth } from './useAuth.ts';

const RETURN_READ_MS = 10_000;
const PURCHASE_REREAD_GAPS_MS = [3_000, 8_000, 20_000, 45_000];

/** Somebody real is signed in, not the built-in demo account. */
const hasSession = (): boolean => {
  const { user } = useAuth.getState();
  return user !== null && user.email !== DEMO_USER_EMAIL;
};

/** The window has the focus again, or can be seen again; both may come for one return. */
function onWindowReturn(callback: () => void): () => void {
  const onVisible = () => {
    if (document.visibilityState === 'visible') callback();
  };
  window.addEventListener('focus', callback);
  document.addEventListener('visibilitychange', onVisible);
  return () => {
    window.removeEventListener('focus', callback);
    document.removeEventListener('visibilitychange', onVisible);
  };
}

/** Reads the balance when the user comes back, and after a payment page until it has risen. */
export function refreshBalanceOnReturn(subscribe = onWindowReturn, now = Date.now): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let installed = true;
  const read = () => useAuth.getState().refresh();

  const awaitPurchase = (index: number): void => {
    clearTimeout(timer);
    const over = awaitedBalance();
    if (!installed || over === null) return;
    const gap = PURCHASE_REREAD_GAPS_MS[index];
    if (!hasSession() || useAuth.getState().balance > over || gap === undefined) {
      forgetPurchase();
      return;
    }
    timer = setTimeout(() => {
      if (installed && hasSession()) void read().then(() => awaitPurchase(index + 1));
      else forgetPurchase();
    }, gap);
  };

  const readOnReturn = atMostEvery(RETURN_READ_MS, () => void read().then(() => awaitPurchase(0)), now);
  const unsubscribe = subscribe(() => {
    if (hasSession()) readOnReturn();
  });

  return () => {
    installed = false;
    clearTimeout(timer);
    forgetPurchase();
    unsubscribe();
  };
}
