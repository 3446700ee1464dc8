import { notifications } from '@mantine/notifications';
import { isAxiosError } from 'axios';
import { translate } from '../../core/errors/translate.ts';

/** Shows a refused invitation with the service's own words, which name the person concerned. */
export function notifyInvitationFailure(title: string, error: unknown): void {
  const message = isAxiosError(error) ? error.response?.data?.message : undefined;
  notifications.show({
    title,
    message: message || translate('common.unknownError', ''),
    color: 'red',
  });
}
