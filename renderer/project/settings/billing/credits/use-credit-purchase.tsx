/*
 * Takes the purchase of a credit pack from the dialog to the closing notice. askToBuy opens the
 * dialog, buy adds the busy state and the error handling, and pay makes the calls. Their order is
 * fixed, as both the payment and its confirmation need the checkout data of the created order.
 */
import { useState } from 'react';
import { useConfirm } from '../../../../core/controls/dialogs/confirm.tsx';
import {
  useConfirmCreditOrder,
  useCreateCreditOrder,
} from '../../../../core/data/billing/billing-mutations.ts';
import type { CreditProduct } from '../../../../core/data/billing/billing-records.ts';
import { notifyApiError } from '../../../../core/errors/notify-api-error.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCardProps } from '../billing-card-props.ts';
import { notifyBillingDone, notifyUnpaid } from '../payment/payment-notices.ts';
import { type PayMethod, payForCredits } from '../payment/request-payment.ts';
import { PayMethodChoice } from './pay-method-choice.tsx';

type Options = Omit<BillingCardProps, 'canCheckout'> & { onChecking: (isChecking: boolean) => void };

/** Sells a pack of credits: creates an order, asks for its payment, and has the service confirm that it was paid. */
export function useCreditPurchase({ billing, copy, format, projectId, onChecking }: Options) {
  const confirm = useConfirm();
  const { mutateAsync: createOrder } = useCreateCreditOrder(projectId);
  const { mutateAsync: confirmOrder } = useConfirmCreditOrder(projectId);
  const [boughtCode, setBoughtCode] = useState<string>();

  const pay = async (product: CreditProduct, method: PayMethod) => {
    const order = await createOrder(product.code);
    const result = order && (await payForCredits(order.checkout, method));
    // Without a result the browser has been sent to another page, so there is nothing to confirm
    // here.
    if (!order || !result) return;
    // A code means a failed or cancelled payment, which must not go on to the confirmation.
    if (result.code) return notifyUnpaid(copy, result.message);
    // Set only now, so that the checking notice doesn't show while the user is still in the
    // payment window.
    onChecking(true);
    const confirmed = await confirmOrder(order.checkout.paymentId);
    notifyBillingDone(
      fillPlaceholders(copy.buyDone, { credits: confirmed?.creditAmount ?? product.credits }),
    );
  };
  const buy = (product: CreditProduct, method: PayMethod) => {
    setBoughtCode(product.code);
    return pay(product, method)
      .catch(notifyApiError)
      .finally(() => {
        // Runs after success, failure and cancellation alike; otherwise an error would leave the
        // notice up and the button loading.
        onChecking(false);
        setBoughtCode(undefined);
      });
  };

  const askToBuy = (product: CreditProduct) => {
    // Each dialog starts with CARD. The variable lives in the closure and is read only when
    // onConfirm runs, so the last choice counts although no state changes.
    let method: PayMethod = 'CARD';
    const choose = (chosen: PayMethod) => {
      method = chosen;
    };
    confirm({
      title: fillPlaceholders(copy.buyTitle, { name: product.name }),
      message: fillPlaceholders(copy.buyMessage, {
        credits: product.credits,
        amount: format.money(product.price),
        balance: billing.credits.balance + product.credits,
      }),
      choice: <PayMethodChoice copy={copy} initial={method} onChange={choose} />,
      action: copy.buyConfirm,
      color: 'violet',
      onConfirm: () => void buy(product, method),
    });
  };
  return { boughtCode, askToBuy };
}
