/** Marks an address as the one that the payment provider sends the browser back to, and says from what. */
export const BILLING_FLOW_PARAM = 'billingFlow';
export type BillingFlow = 'credit' | 'billingKey';

const returnParams = [
  BILLING_FLOW_PARAM,
  'paymentId',
  'billingKey',
  'code',
  'message',
  'pgCode',
  'pgMessage',
  'transactionType',
  'txId',
];

export function billingReturnUrl(flow: BillingFlow): string {
  const url = new URL(window.location.href);
  url.searchParams.set('menu', 'billing');
  url.searchParams.set(BILLING_FLOW_PARAM, flow);
  return url.href;
}

/** What the provider has told is for once: a reload must not pay again, and no key may stay in the history. */
export function clearBillingReturnParams(): void {
  const url = new URL(window.location.href);
  for (const name of returnParams) url.searchParams.delete(name);
  window.history.replaceState(window.history.state, '', url);
}
