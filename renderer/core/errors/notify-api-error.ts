import { notifications } from '@mantine/notifications';
import { isCancelled } from '../transport/request-failure.ts';
import { describeApiError } from './describe-api-error.ts';

/** Shows a failed request as a notice that closes by itself; a cancelled request shows nothing. */
export function notifyApiError(error: unknown): void {
  if (isCancelled(error)) return;
  notifications.show({ ...describeApiError(error), color: 'red', autoClose: 5000 });
}
