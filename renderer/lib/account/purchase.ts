/** The balance when the last payment page was opened; null when no payment is waited for. */
let awaitedOver: number | null = null;

export const purchaseOpened = (balance: number): void => {
  awaitedOver = balance;
};
export const awaitedBalance = (): number | null => awaitedOver;
export const forgetPurchase = (): void => {
  awaitedOver = null;
};
