import { notifications } from '@mantine/notifications';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCopy } from '../copy/billing-copy.ts';

export const notifyBillingDone = (message: string) => notifications.show({ color: 'green', message });

/** For a payment that the user cancelled or the provider refused, which is no error of the application. */
export function notifyUnpaid(copy: BillingCopy, reason: string | null | undefined): void {
  const message =
    typeof reason === 'string'
      ? fillPlaceholders(copy.paymentFailed, { message: reason })
      : copy.paymentCanceled;
  notifications.show({ color: 'orange', message });
}
