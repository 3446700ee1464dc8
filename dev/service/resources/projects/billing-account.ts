/*
 * Holds the billing steps that the other billing routes build on: finding a project's account,
 * checking that it can pay, counting the seats it needs, moving credits and recording card
 * payments. The balance lives on the account, and each move of credits also leaves a transaction
 * with the balance it led to.
 */
import type { Clock } from '../../core/clock.ts';
import { refuse } from '../../core/refusal.ts';
import type { Billing, CreditTransaction, PaymentOrder } from '../../records/billing.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

export const seatPrice = 39_900;

const free = {
  paymentsEnabled: true,
  planCode: 'FREE',
  status: 'ACTIVE',
  billedBy: 'NONE',
  seats: 1,
  nextSeats: null,
  cancelAtPeriodEnd: false,
  currentPeriodEnd: null,
  billingMethod: null,
  balance: 0,
  reserved: 0,
  trialBalance: 3,
} as const;

/** Every project has an account; one that nobody has paid for is free. */
export function billingOf(db: Records, { id: projectId }: Pick<Project, 'id'>): Billing {
  // The account is made when first asked for, so even a read may add a record.
  return db.billings.where({ projectId }).first() ?? db.billings.add({ ...free, projectId });
}

export function payableBillingOf(db: Records, project: Project): Billing {
  const billing = billingOf(db, project);
  return billing.paymentsEnabled ? billing : refuse(409, 'api.error.billing.paymentsUnavailable');
}

/** Owner, administrators and editors need a seat each. */
export const editingSeatsOf = (db: Records, { id: projectId }: Project): number =>
  db.members.where({ projectId }).except('role', ['VIEWER']).count();

type Entry = Pick<CreditTransaction, 'type' | 'amount'> & Partial<CreditTransaction>;

/** Changes the purse and notes the change down. */
export function moveCredits(db: Records, billing: Billing, entry: Entry): Billing {
  // The sum starts from the account passed in, so callers must hand over a current one. A balance
  // of 150 and an amount of -100 store 50 in both places.
  const balance = billing.balance + entry.amount;
  db.creditTransactions.add({
    projectId: billing.projectId,
    source: null,
    unit: 'CREDIT',
    consumedAmount: null,
    balanceAfter: balance,
    feature: null,
    usageStatus: null,
    ...entry,
  });
  return db.billings.change(billing, { balance });
}

type Payment = Pick<PaymentOrder, 'purpose' | 'orderName' | 'amountTotal'>;

/** Charges the registered card, which always has enough on it. */
export function charge(db: Records, clock: Clock, { projectId }: Billing, payment: Payment): PaymentOrder {
  // The order is PAID from the start and needs no confirmation, unlike a credit purchase.
  return db.paymentOrders.add({
    ...payment,
    projectId,
    paymentId: crypto.randomUUID(),
    status: 'PAID',
    creditAmount: null,
    paidAt: clock.iso(),
  });
}
