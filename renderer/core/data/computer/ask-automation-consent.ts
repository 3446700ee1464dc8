import type { AutomationConsentRequest } from '../../../../shared/contracts/devices/automation-consent.ts';
import { getStoredLanguage } from '../../language/stored-language.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** The user said no in the consent window. That is an answer, so nobody shows it as an error. */
export class AutomationConsentCancelledError extends Error {
  override readonly name = 'AutomationConsentCancelledError';
}

/** Asks the user, in a window of the main process, to allow work on a device. The ticket allows it once. */
export async function askAutomationConsent(
  request: Omit<AutomationConsentRequest, 'language'>,
): Promise<string> {
  try {
    return await getDesktopBridge().requestAutomationConsent({ ...request, language: getStoredLanguage() });
  } catch (error) {
    // Between processes only an error's message survives.
    const isCancelled = error instanceof Error && error.message.includes('AUTOMATION_CONSENT_CANCELLED');
    throw isCancelled ? new AutomationConsentCancelledError() : error;
  }
}
