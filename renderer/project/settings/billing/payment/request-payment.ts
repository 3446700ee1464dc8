import type { CreditCheckout, ProjectBilling } from '../../../../core/data/billing/billing-records.ts';
import { billingReturnUrl } from './payment-return.ts';
import { loadPaymentSdk } from './payment-sdk.ts';

export type PayMethod = 'CARD' | 'TOSSPAY';

const waysToPay = {
  CARD: { payMethod: 'CARD' },
  TOSSPAY: { payMethod: 'EASY_PAY', easyPay: { easyPayProvider: 'TOSSPAY' } },
} satisfies Record<PayMethod, object>;

/** Asks for the payment of an order of credits, which the service has to confirm afterwards. */
export async function payForCredits({ customerId, ...checkout }: CreditCheckout, method: PayMethod) {
  const { storeId, channelKey, paymentId, orderName, totalAmount } = checkout;
  const sdk = await loadPaymentSdk();
  return sdk.requestPayment({
    storeId,
    channelKey,
    paymentId,
    orderName,
    totalAmount,
    currency: 'KRW',
    ...waysToPay[method],
    customer: { customerId },
    redirectUrl: billingReturnUrl('credit'),
  });
}

/** Asks for a card that the service may charge each month. */
export async function issueBillingKey(
  projectId: string,
  { storeId, channelKeyBilling }: NonNullable<ProjectBilling['checkout']>,
) {
  const sdk = await loadPaymentSdk();
  return sdk.requestIssueBillingKey({
    storeId,
    channelKey: channelKeyBilling,
    billingKeyMethod: 'CARD',
    issueName: 'Vostrel Pro',
    customer: { customerId: projectId },
    redirectUrl: billingReturnUrl('billingKey'),
  });
}
