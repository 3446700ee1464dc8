import type { AutomationConsentRequest } from '../../../shared/contracts/devices/automation-consent.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { WebEnvironment } from '../../../shared/contracts/web-runs/web-environment.ts';
import type { LocalApprovalRequest } from '../../../shared/contracts/web-runs/web-local-approvals.ts';
import type { HostActivity } from '../activity/host-activity.ts';
import { openAutomationConsentWindow } from './open-automation-consent-window.ts';
import type { OpenConsentWindow } from './open-consent-window.ts';

type ConsentQuestionsOptions = {
  activity: Pick<HostActivity, 'isBusy'>;
  openConsentWindow: OpenConsentWindow;
  readLanguage: () => Language;
};

/** Asks the user, who gets to see the app's name where there is one. */
export type ConfirmDeviceWork = (
  request: AutomationConsentRequest & { appName?: string },
  device: { deviceId: string; model?: string | undefined },
  signal: AbortSignal,
) => Promise<boolean>;

/** Asks the user whether a web run may reach addresses of the local network. */
export type ConfirmLocalAddresses = (
  requests: LocalApprovalRequest[],
  signal: AbortSignal,
  environment: WebEnvironment,
) => Promise<boolean>;

/** Asks the user before anything touches a device or the local network. A login or a quit ends the question. */
export function createConsentQuestions({
  activity,
  openConsentWindow,
  readLanguage,
}: ConsentQuestionsOptions) {
  const active = () => !activity.isBusy;

  const confirmDeviceWork: ConfirmDeviceWork = async (request, device, signal) =>
    active() && openAutomationConsentWindow(openConsentWindow, request, device, { signal, active });

  const confirmLocalAddresses: ConfirmLocalAddresses = async (requests, signal, environment) =>
    !signal.aborted &&
    openConsentWindow({
      page: 'web-local-consent',
      channel: 'web-local-consent',
      argument: '--vostrel-web-local-consent',
      details: { requests, environment, language: readLanguage() },
      signal,
      active: () => !signal.aborted && active(),
    });

  return { confirmDeviceWork, confirmLocalAddresses };
}
