/*
 * Picks up a payment or card registration after the provider has redirected the browser to this
 * page with the result in the query string. An effect reads the parameters once the hook is
 * enabled, removes them from the address, and then reports a failure, confirms a credit order or
 * registers a billing key. The checking flag is also handed out with its setter, so that other
 * code can share it.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  useConfirmCreditOrder,
  useRegisterBillingMethod,
} from '../../../../core/data/billing/billing-mutations.ts';
import { notifyApiError } from '../../../../core/errors/notify-api-error.ts';
import { awaitSuccess } from '../../../../core/forms/await-success.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCopy } from '../copy/billing-copy.ts';
import { notifyBillingDone, notifyUnpaid } from './payment-notices.ts';
import { BILLING_FLOW_PARAM, clearBillingReturnParams } from './payment-return.ts';

type Options = { isEnabled: boolean; projectId: string; copy: BillingCopy };

/** Finishes what was begun at the payment provider when that sends the browser back to this page. */
export function usePaymentReturn({ isEnabled, projectId, copy }: Options) {
  const [isChecking, setIsChecking] = useState(false);
  const { mutateAsync: confirmOrder } = useConfirmCreditOrder(projectId);
  const { mutateAsync: registerMethod } = useRegisterBillingMethod(projectId);
  // A ref, not state: it changes at once and without a render, so a second run of the effect finds
  // it set.
  const isHandled = useRef(false);

  const confirm = async (paymentId: string) => {
    setIsChecking(true);
    try {
      const order = await confirmOrder(paymentId);
      notifyBillingDone(fillPlaceholders(copy.buyDone, { credits: order?.creditAmount ?? 0 }));
    } catch (error) {
      notifyApiError(error);
    } finally {
      setIsChecking(false);
    }
  };

  // As an effect event it sees the latest copy and mutations without being a dependency, so only a
  // change of isEnabled runs the effect again.
  const finish = useEffectEvent(async () => {
    const params = new URLSearchParams(window.location.search);
    const flow = params.get(BILLING_FLOW_PARAM);
    if (isHandled.current || flow === null) return;
    isHandled.current = true;
    // The values stay readable in params, which was built before the address is cleaned.
    clearBillingReturnParams();

    const paymentId = params.get('paymentId');
    const billingKey = params.get('billingKey');
    // A code wins over a payment id or key, so a failed return is not confirmed.
    if (params.has('code')) notifyUnpaid(copy, params.get('message') ?? '');
    else if (flow === 'credit' && paymentId) await confirm(paymentId);
    else if (flow === 'billingKey' && billingKey && (await awaitSuccess(registerMethod(billingKey))))
      notifyBillingDone(copy.methodSaved);
  });
  useEffect(() => {
    if (isEnabled) void finish();
  }, [isEnabled]);

  return { isChecking, setIsChecking };
}
