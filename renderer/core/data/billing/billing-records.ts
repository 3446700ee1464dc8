import type { ProjectRole } from '../../../../shared/contracts/project-rights.ts';
import type { PlanCode } from './plan-catalog.ts';

/** Amounts of money are whole won with VAT; codes that a later service may add are plain texts. */
export type ProjectBilling = {
  paymentsEnabled: boolean;
  /** How the payment provider knows the merchant; null while nothing can be paid. */
  checkout: { storeId: string; channelKeyBilling: string } | null;
  /** Of the signed-in user. */
  role: ProjectRole;
  subscription: Subscription;
  /** The card that the subscription is charged to. */
  billingMethod: { cardSummary: string | null } | null;
  credits: {
    balance: number;
    /** Held for AI jobs that run. */
    reserved: number;
    trialBalance: number;
    nextGrant: { amount: number; at: string } | null;
  };
  products: CreditProduct[];
  orders: PaymentOrder[];
};

export type Subscription = {
  planCode: PlanCode;
  /** PAST_DUE while a failed renewal is tried again. */
  status: string;
  /** PORTONE for the payment provider, MANUAL for a contract. */
  billedBy: string;
  seats: number;
  /** From the next renewal on, when fewer. */
  nextSeats: number | null;
  /** Members who need a seat; viewers need none. */
  editingSeats: number;
  seatPrice: number;
  cancelAtPeriodEnd: boolean;
  currentPeriodEnd: string | null;
  nextRenewal: { scheduledAt: string; amountTotal: number } | null;
};

export type CreditProduct = {
  code: string;
  name: string;
  credits: number;
  price: number;
  /** POPULAR for the one to stand out. */
  badge: string | null;
};

export type PaymentOrder = {
  id: string;
  purpose: string;
  status: string;
  orderName: string;
  amountTotal: number;
  creditAmount: number | null;
  paidAt: string | null;
  createdAt: string;
  refundable: boolean;
};

/** What the payment provider is told of an order of credits. */
export type CreditCheckout = {
  storeId: string;
  channelKey: string;
  /** Names the payment to the provider and to the service. */
  paymentId: string;
  orderName: string;
  totalAmount: number;
  customerId: string;
};

export type CreditTransactionPage = {
  items: CreditTransaction[];
  /** Of the whole ledger. */
  total: number;
  pageSize: number;
};

export type CreditTransaction = {
  id: string;
  createdAt: string;
  type: string;
  /** Where granted credits come from. */
  source: string | null;
  /** TRIAL_TICKET for free trial runs, anything else for credits. */
  unit: string;
  amount: number;
  /** What a finished job has used of the credits reserved for it. */
  consumedAmount: number | null;
  balanceAfter: number;
  feature: string | null;
  usageStatus: string | null;
};
