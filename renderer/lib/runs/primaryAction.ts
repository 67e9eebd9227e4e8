import { plural } from '../format/plural.ts';
import type { ActionState } from './actionState.ts';

type Text = string | null | undefined;

/** What an action bar knows; an empty text counts as none. */
export interface ActionRequest {
  /** The label while the bar's work runs. */
  working?: Text;
  /** Why the work can't start. */
  blocked?: Text;
  costFailed?: boolean;
  /** `cost` is null while the price is not known. */
  offer?: { label: string; cost: number | null } | null;
  balance: number;
  /** What the work does and how long it takes. */
  explain?: Text;
}

export const WORKING_OUT_COST = 'Working out cost…';

const unavailable = (kind: ActionState['kind'], label: string, hint?: Text): ActionState => ({
  kind,
  label,
  cost: null,
  enabled: false,
  ...(hint && { hint }),
});

/** What the main button shows, and what a press on it means. */
export function primaryAction(request: ActionRequest): ActionState {
  const { working, blocked, costFailed, offer, balance, explain } = request;
  if (working)
    return unavailable('working', working, 'This is running now — the panel below shows how far it has got.');
  if (blocked) return unavailable('blocked', blocked, explain);
  if (costFailed) {
    const hint = "Couldn't get a cost estimate — check your connection, then retry";
    return { kind: 'retry', label: 'Estimate failed', cost: null, enabled: true, hint };
  }
  if (!offer) return unavailable('blocked', '—');
  const { label, cost } = offer;
  if (cost === null) {
    const hint = explain
      ? `${explain} Working out what it will cost first.`
      : 'Working out what this will cost.';
    return unavailable('estimating', WORKING_OUT_COST, hint);
  }
  const short = cost - balance;
  if (short <= 0) return { kind: 'go', label, cost, enabled: true, ...(explain && { hint: explain }) };
  return {
    kind: 'buy',
    label: `Need ${plural(short, 'more token', 'more tokens')}`,
    cost,
    enabled: true,
    hint: `${label} costs ${plural(cost, 'token', 'tokens')} and you have ${balance}. This opens the shop.`,
  };
}

/** An export that could start goes through the dialog first. */
export function exportPress(
  kind: ActionState['kind'],
  confirmed: boolean,
): 'go' | 'ask' | 'buy' | 'retry' | 'none' {
  if (kind === 'go') return confirmed ? 'go' : 'ask';
  return kind === 'buy' || kind === 'retry' ? kind : 'none';
}

export const closesDialog = (kind: ActionState['kind']): boolean => kind === 'go' || kind === 'buy';
