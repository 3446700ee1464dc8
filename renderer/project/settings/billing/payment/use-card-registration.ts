/*
 * Adds a card in two steps: the payment provider issues a billing key, and a mutation then sends
 * that key to the service. The busy flag spans both steps, so a button bound to it stays busy from
 * the provider's dialog until the service has answered.
 */
import { useState } from 'react';
import { useRegisterBillingMethod } from '../../../../core/data/billing/billing-mutations.ts';
import type { ProjectBilling } from '../../../../core/data/billing/billing-records.ts';
import { notifyApiError } from '../../../../core/errors/notify-api-error.ts';
import { awaitSuccess } from '../../../../core/forms/await-success.ts';
import type { BillingCopy } from '../copy/billing-copy.ts';
import { notifyBillingDone, notifyUnpaid } from './payment-notices.ts';
import { issueBillingKey } from './request-payment.ts';

/** Registers a card: the user enters it at the payment provider, and the service gets the key to it. */
export function useCardRegistration(
  projectId: string,
  checkout: ProjectBilling['checkout'],
  copy: BillingCopy,
) {
  const registration = useRegisterBillingMethod(projectId);
  const [isEntering, setIsEntering] = useState(false);

  const register = async () => {
    if (!checkout) return;
    setIsEntering(true);
    // The flag is cleared on success and on failure alike, so a rejected request cannot leave the
    // button busy.
    const result = await issueBillingKey(projectId, checkout)
      .catch(notifyApiError)
      .finally(() => setIsEntering(false));
    if (!result) return;
    // A code counts as not paid even if a key came with it.
    if (result.code || !result.billingKey) notifyUnpaid(copy, result.message);
    else if (await awaitSuccess(registration.mutateAsync(result.billingKey)))
      notifyBillingDone(copy.methodSaved);
  };
  return { register, isBusy: isEntering || registration.isPending };
}
