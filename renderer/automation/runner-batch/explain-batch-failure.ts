import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { AutomationConsentCancelledError } from '../../core/data/computer/ask-automation-consent.ts';
import { serviceLikeError } from '../../core/transport/service-like-error.ts';

const explanations: Partial<Record<string, MessageKey>> = {
  WORKER_BUSY: 'desktopRun.workerBusy',
  DEVICE_CLEANUP_UNCONFIRMED: 'desktopWorker.blocked.cleanup',
};

/** Why a batch failed, also where the page itself found out. A user who said no needs no explanation. */
export function explainBatchFailure(error: Error | null): unknown {
  if (!error || error instanceof AutomationConsentCancelledError) return undefined;
  const messageKey = explanations[error.message];
  return messageKey ? serviceLikeError(error.message, 409, { messageKey }) : error;
}
