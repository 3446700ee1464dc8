/*
 * Gives the whole billing picture of a project in one answer and sets or removes its card.
 * Renewal, next credit grant and refundability are not stored but worked out from the account and
 * its orders on each read. The card can be set before there is a subscription, and checkout
 * depends on it.
 */
import { z } from 'zod';
import { refuse } from '../../core/refusal.ts';
import { roleIn } from '../../core/rights.ts';
import { del, get, post, type Route } from '../../core/routes.ts';
import type { Billing } from '../../records/billing.ts';
import { billingOf, editingSeatsOf, payableBillingOf, seatPrice } from './billing-account.ts';
import { creditProducts, isRefundable } from './credit-products.ts';

const methodPath = '/api/projects/:projectId/billing-method';

export const billingRoutes: Route[] = [
  get('/api/projects/:projectId/billing', { right: 'read' }, ({ project, user, db, clock }) => {
    const billing = billingOf(db, project);
    const { paymentsEnabled, billingMethod, balance, reserved, trialBalance } = billing;
    const nextGrant = nextGrantOf(billing);
    const orders = db.paymentOrders.where({ projectId: project.id }).all();
    return {
      paymentsEnabled,
      checkout: paymentsEnabled ? { storeId: 'store-dev', channelKeyBilling: 'channel-billing' } : null,
      role: roleIn(db, project, user.id),
      subscription: { ...subscriptionOf(billing), editingSeats: editingSeatsOf(db, project) },
      billingMethod,
      credits: { balance, reserved, trialBalance, nextGrant },
      products: creditProducts,
      orders: orders.map((order) => ({ ...order, refundable: isRefundable(order, billing, clock) })),
    };
  }),

  post(
    methodPath,
    {
      right: 'own',
      body: z.object({ billingKey: z.string().min(1) }),
      invalid: 'api.error.billing.inputInvalid',
    },
    ({ project, body, db }) => {
      // Only the last four characters of the key are kept: a key ending in 1234 shows as "Card
      // •••• 1234".
      const cardSummary = `Card •••• ${body.billingKey.slice(-4)}`;
      db.billings.change(payableBillingOf(db, project), { billingMethod: { cardSummary } });
    },
  ),

  del(methodPath, { right: 'own' }, ({ project, db }) => {
    const billing = payableBillingOf(db, project);
    // A card stays as long as the account is billed through it, even when the subscription is
    // already set to end.
    if (billing.billedBy === 'PORTONE') refuse(409, 'api.error.billing.methodInUse');
    db.billings.change(billing, { billingMethod: null });
  }),
];

function subscriptionOf(billing: Billing) {
  const { planCode, status, billedBy, seats, nextSeats, cancelAtPeriodEnd, currentPeriodEnd } = billing;
  const isRenewed = billedBy === 'PORTONE' && currentPeriodEnd && !cancelAtPeriodEnd;
  // A noted reduction counts for the coming period: with 10 seats and nextSeats 7, the renewal
  // costs 279,300.
  const amountTotal = (nextSeats ?? seats) * seatPrice;
  const nextRenewal = isRenewed ? { scheduledAt: currentPeriodEnd, amountTotal } : null;
  return {
    planCode,
    status,
    billedBy,
    seats,
    nextSeats,
    seatPrice,
    cancelAtPeriodEnd,
    currentPeriodEnd,
    nextRenewal,
  };
}

function nextGrantOf({ planCode, seats, nextSeats, currentPeriodEnd, cancelAtPeriodEnd }: Billing) {
  // Other plans get no grant, nor does one that ends with its period.
  if (planCode !== 'TEAM' || !currentPeriodEnd || cancelAtPeriodEnd) return null;
  // Follows the same seat count as the renewal: nextSeats 7 gives 700 credits.
  return { amount: (nextSeats ?? seats) * 100, at: currentPeriodEnd };
}
