// Explains an action that has just failed. Why the worker takes no runs for now, `worker-hindrance.ts` tells.

import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import { AutomationConsentCancelledError } from '../../core/data/computer/ask-automation-consent.ts';
import { RequestFailure } from '../../core/transport/request-failure.ts';
import { APPIUM_SETUP_MESSAGE_KEYS } from './engine/appium-setup-messages.ts';

/** By the code at the end of an error's message, which is all that the main process can tell. */
const explanations: Partial<Record<string, MessageKey>> = {
  WORKER_BUSY: 'desktopRun.workerBusy',
  BUSY: 'designCapture.busy',
  ENGINE_UNAVAILABLE: 'desktopWorker.blocked.appium',
  AUTOMATION_DEVICE_UNAVAILABLE: 'desktopRun.deviceUnavailable',
  DEVICE_CLEANUP_UNCONFIRMED: 'desktopWorker.blocked.cleanup',
};

/**
 * The same failure with a text for the user, where it is about a device or the engine and not from the service. A
 * refused consent is none.
 */
export function explainDeviceFailure(error: unknown): unknown {
  if (error instanceof AutomationConsentCancelledError) return undefined;
  const messageKey = deviceFailureKey(error);
  return messageKey ? new RequestFailure(String(error), { status: 409, data: { messageKey } }) : error;
}

export function deviceFailureKey(error: unknown): MessageKey | undefined {
  if (error instanceof AppiumSetupError) return APPIUM_SETUP_MESSAGE_KEYS[error.code];
  const [code = ''] = (error instanceof Error && /[A-Z_]+$/.exec(error.message)) || [];
  return explanations[code];
}
