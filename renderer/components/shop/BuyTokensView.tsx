/*
 * Draws the shop from its props and the account store: the standing of the account, then the
 * plans, then the packs. Prices go through showPrice, and the currency it answers with is handed
 * back on a click, so the checkout is asked for in the currency on the card. Requests and their
 * failures are left to the owner of the callbacks; the only decisions here are which cards, labels
 * and messages appear.
 */
import type { Currency } from '../../lib/api/api.ts';
import { type ShopPricing, type ShownPrice, showPrice } from '../../lib/shop/pricing.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { VerifyEmailBanner } from '../account/VerifyEmailBanner.tsx';
import { Button } from '../controls/Button.tsx';
import { StatusLine } from '../controls/StatusLine.tsx';
import styles from './BuyTokensView.module.css';

/**
 * A status without an entry is shown as it came, and "active" shows no badge at all.
 */
const STATUS_LABEL: Readonly<Record<string, string>> = { past_due: 'Payment past due', canceled: 'Canceled' };
/**
 * Counts from zero, so it marks the second pack in the order in which the packs arrive. With a
 * single pack, none is marked.
 */
const MOST_POPULAR_PACK = 1;

interface BuyTokensViewProps {
  data: ShopPricing;
  /**
   * Concerns the price list and shows among the packs; error concerns opening a payment page and
   * shows near the top.
   */
  pricingFailed: boolean;
  error: string | null;
  managing: boolean;
  /** The plan whose checkout is being opened. */
  subscribing: string | null;
  onClose(): void;
  /**
   * packIndex is the position in data.packs, which is all that identifies a pack to the checkout.
   */
  onBuy(packIndex: number, currency: Currency): void;
  onSubscribe(planId: string, currency: Currency): void;
  onManage(): void;
  onOpenPricing(): void;
}

const Price = ({ price: { text, vat }, per }: { price: ShownPrice; per?: string }) => (
  <>
    {text}
    {per && <small>{per}</small>}
    {vat && <small> inc. VAT</small>}
  </>
);

function Plans({ data, subscribing, onSubscribe }: BuyTokensViewProps) {
  const own = useAuth((state) => state.plan);
  // Without plans the whole section is left out; the loading and failure messages appear only
  // under the packs.
  if (data.plans.length === 0) return null;
  return (
    <section>
      <h3>{data.plans.some(({ id }) => id === own) ? 'Change plan' : 'Subscribe'}</h3>
      <ul className={styles.cards}>
        {data.plans.map(({ id, label, tokensPerMonth, priceMonthlyPence: gbp, priceMonthlyCents: usd }) => {
          // The amounts are in pence and cents. Use price.currency for the callback rather than
          // data.currency, since it belongs to the price that was picked.
          const price = showPrice(data.currency, { gbp, usd }, data.legacy);
          // A plan without a price to show gets no card.
          if (!price) return null;
          // The order of the tests on the button matters: the own plan comes first, then the one
          // being opened. For any other card, having a plan turns "Subscribe" into "Switch", and
          // BuyTokens answers that press with plan management instead of a new checkout.
          const [isOwn, isOpening] = [id === own, id === subscribing];
          return (
            <li key={id} data-marked={isOwn || undefined}>
              {isOwn && <span className={styles.tag}>Current plan</span>}
              <strong>
                <Price price={price} per="/mo" />
              </strong>
              <p>
                {label} · {tokensPerMonth} tokens/mo
              </p>
              <Button disabled={isOwn || isOpening} onClick={() => onSubscribe(id, price.currency)}>
                {isOwn ? 'Current plan' : isOpening ? 'Opening…' : own ? 'Switch' : 'Subscribe'}
              </Button>
            </li>
          );
        })}
      </ul>
    </section>
  );
}

/**
 * An empty list means loading only as long as nothing has failed; after a failure the error takes
 * the place of that line. Packs that are already there stay listed below it.
 */
const Packs = ({ data, pricingFailed, onBuy }: BuyTokensViewProps) => (
  <section>
    <h3>Top up</h3>
    {data.podcast !== null && <p>A 1-hour podcast clipped ≈ {data.podcast} tokens</p>}
    {data.packs.length === 0 && !pricingFailed && <p>Loading packs…</p>}
    {pricingFailed && (
      <StatusLine
        status={{
          kind: 'err',
          text: "Couldn't load the packs — check your connection, then reopen this screen.",
        }}
      />
    )}
    <ul className={styles.cards}>
      {[...data.packs.entries()].map(([packIndex, { tokens, pricePence: gbp, priceCents: usd }]) => {
        const price = showPrice(data.currency, { gbp, usd }, data.legacy);
        // Skipped here and not filtered out beforehand, so that the index stays true to
        // data.packs: if pack 0 has no price, the next card still calls onBuy with 1.
        if (!price) return null;
        const isPopular = packIndex === MOST_POPULAR_PACK;
        return (
          <li key={packIndex} data-marked={isPopular || undefined}>
            {isPopular && <span className={styles.tag}>Most popular</span>}
            <strong>
              {tokens}
              <small> tokens</small>
            </strong>
            <p>
              <Price price={price} />
            </p>
            <Button look={isPopular ? 'main' : 'plain'} onClick={() => onBuy(packIndex, price.currency)}>
              Top up {tokens}
            </Button>
          </li>
        );
      })}
    </ul>
  </section>
);

export function BuyTokensView(props: BuyTokensViewProps) {
  const { data, error, managing, onClose, onManage, onOpenPricing } = props;
  const { balance, plan, subscriptionStatus: status } = useAuth();
  // Undefined without a plan, and also when the plan isn't in the list, for instance before the
  // prices have loaded. The header then says only "You have a subscription", as there is no label
  // or token count to quote.
  const own = data.plans.find(({ id }) => id === plan);
  return (
    <main className={styles.screen}>
      <div className={`${styles.column} num`}>
        <VerifyEmailBanner inline />
        <header>
          <h2>Tokens &amp; plan</h2>
          <p>
            {own
              ? `On the ${own.label} plan · ${own.tokensPerMonth} tokens/mo`
              : plan
                ? 'You have a subscription'
                : 'No active subscription · pay as you go with token top-ups'}
          </p>
        </header>
        <StatusLine status={error ? { kind: 'err', text: error } : null} />
        <div className={styles.standing}>
          <strong>
            {balance}
            <small> {balance === 1 ? 'token' : 'tokens'} available</small>
          </strong>
          {status && status !== 'active' && (
            <span className={styles.status}>{STATUS_LABEL[status] ?? status}</span>
          )}
          <i />
          <Button disabled={managing} onClick={onManage}>
            {managing ? 'Opening…' : 'Manage plan'}
          </Button>
          <Button look="link" onClick={onOpenPricing}>
            Yearly plans &amp; pricing
          </Button>
        </div>
        <Plans {...props} />
        <Packs {...props} />
        <footer>
          Secure checkout by Stripe ·{' '}
          <Button look="link" onClick={onClose}>
            Back to editor
          </Button>
        </footer>
      </div>
    </main>
  );
}
