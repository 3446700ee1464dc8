/** The parameter of a return address that tells what was begun at the payment provider. */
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

/** Removes what the provider has added: a reload must not pay again, and no key may stay in the history. */
export function clearBillingReturnParams(): void {
  const url = new URL(window.location.href);
  for (const name of returnParams) url.searchParams.delete(name);
  window.history.replaceState(window.history.state, '', url);
}
