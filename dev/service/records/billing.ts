/*
 * Holds what a project pays and what it may spend: its billing state, its payment orders and the
 * entries of its credit account. The three tables hang on the project by the same rule, and orders
 * and entries are ordered newest first.
 */
import type { Row, TableRules } from '../core/table.ts';

export type PlanCode = 'FREE' | 'TEAM' | 'ENTERPRISE';

/** A project's plan, its card and its purse of credits. */
export type Billing = Row & {
  projectId: string;
  paymentsEnabled: boolean;
  planCode: PlanCode;
  status: 'ACTIVE' | 'PAST_DUE';
  /** PORTONE for the payment provider, MANUAL for a contract. */
  billedBy: 'PORTONE' | 'MANUAL' | 'NONE';
  seats: number;
  nextSeats: number | null;
  cancelAtPeriodEnd: boolean;
  currentPeriodEnd: string | null;
  /**
   * Null twice over: there may be no billing method at all, or one without a card summary.
   */
  billingMethod: { cardSummary: string | null } | null;
  balance: number;
  reserved: number;
  trialBalance: number;
};

export type PaymentOrder = Row & {
  projectId: string;
  /** Known to the payment provider; the service's own id is not. */
  paymentId: string;
  purpose: 'CREDIT_PURCHASE' | 'SUBSCRIPTION_INITIAL' | 'SUBSCRIPTION_RENEWAL' | 'SUBSCRIPTION_SEAT_ADD';
  status: 'PENDING' | 'PAID' | 'FAILED' | 'CANCELED' | 'REFUNDED' | 'REVIEW';
  orderName: string;
  amountTotal: number;
  /**
   * May be null, as an order for a subscription need not buy credits.
   */
  creditAmount: number | null;
  paidAt: string | null;
};

export type CreditTransaction = Row & {
  projectId: string;
  type: 'GRANT' | 'PURCHASE' | 'RESERVE' | 'RELEASE' | 'CONSUME' | 'REFUND' | 'EXPIRE' | 'ADJUST';
  source: 'TRIAL' | 'SUBSCRIPTION' | 'PURCHASE' | 'ADMIN' | null;
  /**
   * Credits and trial tickets share this table, so amounts may be added up only within one unit.
   */
  unit: 'CREDIT' | 'TRIAL_TICKET';
  amount: number;
  consumedAmount: number | null;
  balanceAfter: number;
  feature: string | null;
  usageStatus: 'RESERVED' | 'SUCCEEDED' | 'FAILED' | 'RELEASED' | null;
};

const belongsTo = { projectId: 'projects' };

export const billings: TableRules<Billing> = { prefix: 'bil', belongsTo };
export const paymentOrders: TableRules<PaymentOrder> = {
  prefix: 'ord',
  belongsTo,
  order: 'newest',
  missing: 'api.error.billing.orderNotFound',
};
export const creditTransactions: TableRules<CreditTransaction> = {
  prefix: 'ctx',
  belongsTo,
  order: 'newest',
};
