/*
 * Sells credits in two steps and takes them back. A purchase first leaves a PENDING order, and the
 * balance grows only when that order is confirmed. A refund reverses a paid order, and the order's
 * status keeps either step from counting twice.
 */
import { z } from 'zod';
import { Page } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { get, post, type Route } from '../../core/routes.ts';
import { billingOf, moveCredits, payableBillingOf } from './billing-account.ts';
import { creditProducts, isRefundable } from './credit-products.ts';

const pageSize = 20;
const path = '/api/projects/:projectId/credit-orders';

export const creditRoutes: Route[] = [
  get(
    '/api/projects/:projectId/credit-transactions',
    { right: 'read', query: Page.pick({ page: true }) },
    ({ project, query: { page }, db }) => {
      const transactions = db.creditTransactions.where({ projectId: project.id });
      // Pages count from 1: page 3 skips the first 40 entries. The total below still covers all of
      // them.
      const items = transactions.slice((page - 1) * pageSize, pageSize);
      return { items, total: transactions.count(), pageSize };
    },
  ),

  post(
    path,
    {
      right: 'own',
      body: z.object({ productCode: z.string() }),
      invalid: 'api.error.billing.inputInvalid',
    },
    ({ project, user, body, db }) => {
      const { planCode } = payableBillingOf(db, project);
      if (planCode === 'ENTERPRISE') refuse(409, 'api.error.billing.enterpriseCreditPurchase');
      // The body schema accepts any string, so an unknown code ends here with 404. Price and
      // credits come from the product list, never from the client.
      const product = creditProducts.find(({ code }) => code === body.productCode);
      if (!product) return refuse(404, 'api.error.billing.productUnavailable');
      const { paymentId, orderName, amountTotal } = db.paymentOrders.add({
        projectId: project.id,
        paymentId: crypto.randomUUID(),
        purpose: 'CREDIT_PURCHASE',
        status: 'PENDING',
        orderName: product.name,
        amountTotal: product.price,
        creditAmount: product.credits,
        paidAt: null,
      });
      const merchant = { storeId: 'store-dev', channelKey: 'channel-once', customerId: user.id };
      return { checkout: { ...merchant, paymentId, orderName, totalAmount: amountTotal } };
    },
  ),

  /** No payment provider is asked: what a client says was paid counts as paid. */
  post(`${path}/:paymentId/confirm`, { right: 'own' }, ({ project, params: { paymentId }, db, clock }) => {
    const order = db.paymentOrders.where({ projectId: project.id, paymentId }).first();
    if (!order) return refuse(404, 'api.error.billing.orderNotFound');
    const { creditAmount } = order;
    // Confirming again gives the same answer without adding the credits a second time.
    if (order.status === 'PAID') return { creditAmount };
    // A refunded order stops here and cannot be paid again.
    if (order.status !== 'PENDING') refuse(409, 'api.error.billing.paymentNotCompleted');
    db.paymentOrders.change(order, { status: 'PAID', paidAt: clock.iso() });
    moveCredits(db, billingOf(db, project), { type: 'PURCHASE', amount: creditAmount ?? 0 });
    return { creditAmount };
  }),

  post(`${path}/:orderId/refund`, { right: 'own' }, ({ project, params, db, clock }) => {
    const order = db.paymentOrders.get(params.orderId, project);
    const billing = payableBillingOf(db, project);
    // For example, an order of 500 credits is refused once the balance is down to 499.
    if (!isRefundable(order, billing, clock)) refuse(409, 'api.error.billing.refundNotAllowed');
    // The new status makes isRefundable false, so a second refund gets 409.
    db.paymentOrders.change(order, { status: 'REFUNDED' });
    moveCredits(db, billing, { type: 'REFUND', amount: -(order.creditAmount ?? 0) });
  }),
];
