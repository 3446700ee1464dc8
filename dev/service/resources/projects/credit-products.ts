import type { Clock } from '../../core/clock.ts';
import type { Billing, PaymentOrder } from '../../records/billing.ts';

export const creditProducts = [
  { code: 'CREDITS_100', name: 'Starter 100', credits: 100, price: 9900, badge: null },
  { code: 'CREDITS_500', name: 'Team 500', credits: 500, price: 44_000, badge: 'POPULAR' },
  { code: 'CREDITS_2000', name: 'Studio 2000', credits: 2000, price: 158_000, badge: null },
];

const refundPeriod = 7 * 86_400_000;

/** Bought credits go back within a week as long as the purse still holds all of them. */
export function isRefundable(order: PaymentOrder, { balance }: Billing, clock: Clock): boolean {
  const { purpose, status, paidAt, creditAmount } = order;
  const isPaid = purpose === 'CREDIT_PURCHASE' && status === 'PAID' && paidAt !== null;
  return isPaid && clock.now() - Date.parse(paidAt) < refundPeriod && balance >= (creditAmount ?? 0);
}
