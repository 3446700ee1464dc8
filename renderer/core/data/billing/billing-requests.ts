import { z } from 'zod';
import { api } from '../service-calls.ts';
import type { CreditCheckout, CreditTransactionPage, ProjectBilling } from './billing-records.ts';

const billingShape = z.looseObject({
  role: z.string(),
  subscription: z.looseObject({ planCode: z.string(), seats: z.number(), seatPrice: z.number() }),
  credits: z.looseObject({ balance: z.number() }),
  products: z.array(z.looseObject({ code: z.string() })),
  orders: z.array(z.looseObject({ id: z.string() })),
});
const transactionsShape = z.looseObject({
  items: z.array(z.looseObject({ id: z.string(), type: z.string() })),
  total: z.number(),
  pageSize: z.number().positive(),
});

const ofProject = (projectId: string, path: string) => `/projects/${projectId}/${path}`;

export const fetchProjectBilling = (projectId: string) =>
  api.get<ProjectBilling>(ofProject(projectId, 'billing'), undefined, { shape: billingShape });

export const fetchCreditTransactions = (projectId: string, page: number) =>
  api.get<CreditTransactionPage>(
    ofProject(projectId, 'credit-transactions'),
    { page },
    { shape: transactionsShape },
  );

export const createCreditOrder = (projectId: string, productCode: string) =>
  api.post<{ checkout: CreditCheckout } | null>(ofProject(projectId, 'credit-orders'), { productCode });

/** The payment's name may come back in the page's address, so it must not reach into the path. */
export const confirmCreditOrder = (projectId: string, paymentId: string) =>
  api.post<{ creditAmount?: number | null } | null>(
    ofProject(projectId, `credit-orders/${encodeURIComponent(paymentId)}/confirm`),
  );

export const refundCreditOrder = (projectId: string, orderId: string) =>
  api.post(ofProject(projectId, `credit-orders/${orderId}/refund`));

export const registerBillingMethod = (projectId: string, billingKey: string) =>
  api.post(ofProject(projectId, 'billing-method'), { billingKey });

export const deleteBillingMethod = (projectId: string) => api.delete(ofProject(projectId, 'billing-method'));

export const startSubscriptionCheckout = (projectId: string, seats: number) =>
  api.post(ofProject(projectId, 'subscription/checkout'), { seats });

export const setSubscriptionCancellation = (projectId: string, cancel: boolean) =>
  api.post(ofProject(projectId, 'subscription/cancel'), { cancel });

export const changeSubscriptionSeats = (projectId: string, seats: number) =>
  api.patch(ofProject(projectId, 'subscription/seats'), { seats });
