import { notifications } from '@mantine/notifications';
import type { BillingCopy } from '../copy/billing-copy.ts';
import { fillPlaceholders } from '../copy/fill-placeholders.ts';

export const notifyBillingDone = (message: string) => notifications.show({ color: 'green', message });

/** Nothing went wrong here: the user or the provider has ended the payment. */
export function notifyUnpaid(copy: BillingCopy, reason: string | null | undefined): void {
  const message =
    typeof reason === 'string'
      ? fillPlaceholders(copy.paymentFailed, { message: reason })
      : copy.paymentCanceled;
  notifications.show({ color: 'orange', message });
}
