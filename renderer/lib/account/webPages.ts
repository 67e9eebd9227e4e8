import { lumvex } from '../../../bridge/client.ts';
import { backendOrigin } from '../api/request.ts';
import { purchaseOpened } from './purchase.ts';

/** Prices and payment; the balance is read again when the user comes back. */
export function openShop(balance: number): void {
  purchaseOpened(balance);
  void lumvex().openExternal(`${backendOrigin()}/pricing`);
}

export const openAccount = (): void => void lumvex().openExternal(`${backendOrigin()}/dashboard/account`);
