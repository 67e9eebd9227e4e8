/*
 * Loads the prices and opens payment pages for BuyTokensView, which does the drawing. Packs, plans
 * and plan management all go through openPayment, which asks the API for a page address, opens it
 * outside the app and turns a failure into a sentence for the user. While that runs, opening is
 * set and Escape is held back.
 */
import { useEffect, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { purchaseOpened } from '../../lib/account/purchase.ts';
import { api } from '../../lib/api/api.ts';
import { rlog } from '../../lib/log/rlog.ts';
import { readFailure } from '../../lib/runs/readFailure.ts';
import { readPricingBody } from '../../lib/shop/pricing.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { BuyTokensView } from './BuyTokensView.tsx';

const log = rlog('buy');

/** The screen's own Escape passes over a key whose default is prevented. */
function holdEscape(event: KeyboardEvent): void {
  if (event.key === 'Escape') event.preventDefault();
}

/** The token shop. Every payment is made in the system's browser. */
export function BuyTokens({ onClose }: { onClose(): void }) {
  const [data, setData] = useState(() => readPricingBody());
  const [pricingFailed, setPricingFailed] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Null means idle. An empty object is still truthy, so opening a pack's checkout holds Escape
  // too, though no button is marked as busy.
  const [opening, setOpening] = useState<{ managing?: true; subscribing?: string } | null>(null);

  useEffect(() => {
    // The view shows the balance and plan from this store, and onSubscribe decides by the plan.
    void useAuth.getState().refresh();
    api.pricing().then(
      (body) => setData(readPricingBody(body)),
      (failure) => {
        log.error('pricing failed', { error: errorText(failure) });
        setPricingFailed(true);
      },
    );
  }, []);

  useEffect(() => {
    if (!opening) return;
    // The capture phase puts this ahead of the bubbling listener that useWindowKeys adds to the
    // same window.
    window.addEventListener('keydown', holdEscape, true);
    return () => window.removeEventListener('keydown', holdEscape, true);
  }, [opening]);

  // The request has already started when its promise is passed in. Awaiting it inside the try
  // gives a failed request and a failed opening the same error message.
  async function openPayment(what: string, page: Promise<{ url: string }>, busy: typeof opening = {}) {
    setError(null);
    setOpening(busy);
    try {
      await lumvex().openExternal((await page).url);
      // Reached only after the browser call succeeded; it tells that a page was opened, not that
      // anything was paid.
      purchaseOpened(useAuth.getState().balance);
    } catch (failure) {
      log.error(`${what} failed`, { error: errorText(failure) });
      setError(`${what} didn't open. ${readFailure(errorText(failure)).sentence}`);
    }
    setOpening(null);
  }

  const manage = () => void openPayment('Plan management', api.portal(), { managing: true });

  return (
    <BuyTokensView
      data={data}
      pricingFailed={pricingFailed}
      error={error}
      managing={opening?.managing ?? false}
      subscribing={opening?.subscribing ?? null}
      onClose={onClose}
      onBuy={(packIndex, currency) => void openPayment('Checkout', api.checkout(packIndex, currency))}
      onSubscribe={(planId, currency) => {
        // A second checkout would make a second subscription.
        if (useAuth.getState().plan) manage();
        else void openPayment('Checkout', api.checkoutPlan(planId, currency), { subscribing: planId });
      }}
      onManage={manage}
      onOpenPricing={() => void lumvex().openExternal(`${api.baseUrl}/pricing`)}
    />
  );
}
