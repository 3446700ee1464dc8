/*
 * Gives a project a paid plan, two monthly payments, the AI jobs of both months and a pack of
 * credits. `purse` runs through all of it: each movement of credits returns the account that the
 * next one starts from, so the movements must stay in sequence, oldest first.
 */
import type { Clock } from '../core/clock.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { billingOf, charge, moveCredits, seatPrice } from '../resources/projects/billing-account.ts';
import { day } from './projects.ts';

const seats = 3;
const jobs = [
  ['TESTCASE_GENERATION', 4],
  ['DESIGN_CONNECTION', 2],
  ['FAILURE_ANALYSIS', 1],
  ['APP_DISCOVERY', 12],
] as const;

/** Two months of Pro: its payments, a pack of credits, and the AI jobs that used them. */
export function addBilling(db: Records, clock: Clock, project: Project): void {
  // The last renewal was 12 days ago and the period ends in 18, which makes a period of 30 days.
  const subscribed = db.billings.change(billingOf(db, project), {
    planCode: 'TEAM',
    billedBy: 'PORTONE',
    seats,
    currentPeriodEnd: clock.iso(18 * day),
    billingMethod: { cardSummary: 'Hana Card •••• 4421' },
    trialBalance: 0,
  });
  let purse = subscribed;
  const pro = { orderName: 'Vostrel Pro', amountTotal: seats * seatPrice };

  for (const daysAgo of [42, 12]) {
    clock.back(daysAgo * day, () => {
      const purpose = daysAgo === 42 ? 'SUBSCRIPTION_INITIAL' : 'SUBSCRIPTION_RENEWAL';
      charge(db, clock, purse, { ...pro, purpose });
      // Three seats at 100 credits give 300 for the month.
      purse = moveCredits(db, purse, { type: 'GRANT', source: 'SUBSCRIPTION', amount: seats * 100 });
    });
    // Twelve jobs go through the list three times and use 3 × (4 + 2 + 1 + 12) = 57 credits a
    // month.
    for (let job = 0; job < 12; job += 1) {
      const [feature, used] = jobs[job % jobs.length] ?? jobs[0];
      // Jobs start a day after the payment and follow every half day: from 41 to 35.5 days ago,
      // then from 11 to 5.5.
      clock.back((daysAgo - 1 - job / 2) * day, () => {
        purse = moveCredits(db, purse, { type: 'RESERVE', amount: -used, feature, usageStatus: 'SUCCEEDED' });
        const settled = { consumedAmount: used, feature, usageStatus: 'SUCCEEDED' } as const;
        // The reservation has already taken the credits, so settling moves 0 and just notes how
        // many were consumed.
        purse = moveCredits(db, purse, { type: 'CONSUME', amount: 0, ...settled });
      });
    }
  }
  clock.back(2 * day, () => {
    const order = charge(db, clock, purse, {
      purpose: 'CREDIT_PURCHASE',
      orderName: 'Team 500',
      amountTotal: 44_000,
    });
    // The order and the movement below state the same 500 credits; change them together.
    db.paymentOrders.change(order, { creditAmount: 500 });
    moveCredits(db, purse, { type: 'PURCHASE', amount: 500 });
  });
}
