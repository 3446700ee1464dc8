import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { AutomationConsentCancelledError } from '../../core/data/computer/ask-automation-consent.ts';
import { serviceLikeError } from '../../core/transport/service-like-error.ts';

const explanations: Partial<Record<string, MessageKey>> = {
  WORKER_BUSY: 'desktopRun.workerBusy',
  DEVICE_CLEANUP_UNCONFIRMED: 'desktopWorker.blocked.cleanup',
};

/** The error to show for a failed batch, with a text for the codes of this page. A refused consent is no error. */
export function explainBatchFailure(error: Error | null): unknown {
  if (!error || error instanceof AutomationConsentCancelledError) return undefined;
  const messageKey = explanations[error.message];
  return messageKey ? serviceLikeError(error.message, 409, { messageKey }) : error;
}
