/*
 * Starts, cancels and resizes the paid plan of a project. Each route first fetches an account that
 * can pay, then checks its state, and only then charges or changes anything. More seats are paid
 * for and usable at once, while fewer seats are only noted for later.
 */
import { z } from 'zod';
import { refuse } from '../../core/refusal.ts';
import { patch, post, type Route } from '../../core/routes.ts';
import type { Billing } from '../../records/billing.ts';
import { charge, editingSeatsOf, moveCredits, payableBillingOf, seatPrice } from './billing-account.ts';

const month = 30 * 86_400_000;
const path = '/api/projects/:projectId/subscription';
const invalid = 'api.error.billing.inputInvalid';
const Seats = z.object({ seats: z.int().min(1).max(1000) });

export const subscriptionRoutes: Route[] = [
  post(
    `${path}/checkout`,
    { right: 'own', body: Seats, invalid },
    ({ project, body: { seats }, db, clock }) => {
      const billing = payableBillingOf(db, project);
      if (billing.planCode !== 'FREE') refuse(409, 'api.error.billing.subscriptionActive');
      if (!billing.billingMethod) refuse(409, 'api.error.billing.methodRequired');
      // Members who can edit must all fit: with four of them, three seats are refused.
      if (seats < editingSeatsOf(db, project)) refuse(409, 'api.error.billing.seatsBelowMembers');
      const amountTotal = seats * seatPrice;
      charge(db, clock, billing, { purpose: 'SUBSCRIPTION_INITIAL', orderName: 'Vostrel Pro', amountTotal });
      const started = db.billings.change(billing, {
        planCode: 'TEAM',
        billedBy: 'PORTONE',
        seats,
        currentPeriodEnd: clock.iso(month),
      });
      // Five seats cost 199,500 and bring 500 credits. The account returned by the change is
      // passed on, so the grant builds on the started plan.
      moveCredits(db, started, { type: 'GRANT', source: 'SUBSCRIPTION', amount: seats * 100 });
    },
  ),

  post(
    `${path}/cancel`,
    { right: 'own', body: z.object({ cancel: z.boolean() }), invalid },
    ({ project, body, db }) => {
      const billing = mustBeSubscribed(payableBillingOf(db, project));
      // Only the flag changes, so the plan and its seats stay as they are; sending false withdraws
      // the cancellation.
      db.billings.change(billing, { cancelAtPeriodEnd: body.cancel });
    },
  ),

  patch(
    `${path}/seats`,
    { right: 'own', body: Seats, invalid },
    ({ project, body: { seats }, db, clock }) => {
      const billing = mustBeSubscribed(payableBillingOf(db, project));
      if (seats < editingSeatsOf(db, project)) refuse(409, 'api.error.billing.seatsBelowMembers');
      const added = seats - billing.seats;
      // Going from 10 seats to 7 keeps 10 and stores 7 as nextSeats, free of charge. Asking for
      // the current 10 drops a reduction noted earlier.
      if (added <= 0) {
        db.billings.change(billing, { nextSeats: added === 0 ? null : seats });
        return;
      }
      // Only the added seats are charged: 10 to 12 costs 79,800.
      const amountTotal = added * seatPrice;
      charge(db, clock, billing, { purpose: 'SUBSCRIPTION_SEAT_ADD', orderName: 'Vostrel Pro', amountTotal });
      db.billings.change(billing, { seats, nextSeats: null });
    },
  ),
];

const mustBeSubscribed = (billing: Billing): Billing =>
  billing.billedBy === 'PORTONE' ? billing : refuse(409, 'api.error.billing.subscriptionNotActive');
