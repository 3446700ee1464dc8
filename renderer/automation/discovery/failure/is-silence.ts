import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { isMessageKey } from '../../../core/language/dictionaries.ts';
import { RequestFailure, refusalOf } from '../../../core/transport/request-failure.ts';

/** Whether the service gave no answer, or only one that says it is out of order. */
export function isSilence(error: unknown): boolean {
  // What the main process could not send comes back as a plain error.
  if (!(error instanceof RequestFailure)) return error instanceof Error && error.name === 'Error';
  const { status = 0 } = error;
  return status === 0 || status >= 500;
}

/** What to tell of a silence. The service may know itself what is out of order, such as its AI. */
export function reasonOfSilence(error: unknown): MessageKey {
  const { messageKey = '' } = refusalOf(error);
  const isTold = /^api\.error\.appDiscovery\./.test(messageKey) && isMessageKey(messageKey);
  return isTold ? messageKey : 'appDiscovery.ui.offline';
}
