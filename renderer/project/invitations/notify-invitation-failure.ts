import { isAxiosError } from 'axios';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { showRefusal } from '../../core/errors/refusal-notice.ts';
import { translate } from '../../core/errors/translate.ts';
import { isMessageKey } from '../../core/language/dictionaries.ts';

/** Tells why an invitation was refused: in the reader's language where there is a text, else in the service's words. */
export function notifyInvitationFailure(title: string, error: unknown): void {
  const { messageKey = '', message } = (isAxiosError(error) && error.response?.data) || {};
  const text = isMessageKey(messageKey) ? describeApiError(error).message : message;
  showRefusal(error, { title, message: text || translate('common.unknownError', '') });
}
