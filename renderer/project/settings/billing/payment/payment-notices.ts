import { notifications } from '@mantine/notifications';
import type { BillingCopy } from '../copy/billing-copy.ts';
import { fillPlaceholders } from '../copy/fill-placeholders.ts';

export const notifyBillingDone = (message: string) => notifications.show({ color: 'green', message });

/** For a payment that the user cancelled or the provider refused, which is no error of the application. */
export function notifyUnpaid(copy: BillingCopy, reason: string | null | undefined): void {
  const message =
    typeof reason === 'string'
      ? fillPlaceholders(copy.paymentFailed, { message: reason })
      : copy.paymentCanceled;
  notifications.show({ color: 'orange', message });
}
