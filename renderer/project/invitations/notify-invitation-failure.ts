import { isAxiosError } from 'axios';
import { showRefusal } from '../../core/errors/refusal-notice.ts';
import { translate } from '../../core/errors/translate.ts';

/** Shows a refused invitation with the service's own words, which name the person concerned. */
export function notifyInvitationFailure(title: string, error: unknown): void {
  const message = isAxiosError(error) ? error.response?.data?.message : undefined;
  showRefusal(error, { title, message: message || translate('common.unknownError', '') });
}
