import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { showRefusal } from '../../core/errors/refusal-notice.ts';
import { translate } from '../../core/errors/translate.ts';
import { isMessageKey } from '../../core/language/dictionaries.ts';
import { refusalOf } from '../../core/transport/request-failure.ts';

/** Tells why an invitation was refused: in the reader's language where there is a text, else in the service's words. */
export function notifyInvitationFailure(title: string, error: unknown): void {
  const { messageKey = '', message } = refusalOf(error);
  const text = isMessageKey(messageKey) ? describeApiError(error).message : message;
  showRefusal(error, { title, message: text || translate('common.unknownError', '') });
}
