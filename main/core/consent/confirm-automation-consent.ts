/*
 * Decides whether the user is asked at all: an inspection first looks its app up in the project's
 * list on the server, and without a name there the answer is false and no question is put.
 */
import type { AutomationConsentRequest } from '../../../shared/contracts/devices/automation-consent.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DesktopAuth } from '../auth/desktop-auth.ts';
import type { ConfirmDeviceWork } from './consent-questions.ts';

type ConfirmAutomationConsentOptions = {
  auth: Pick<DesktopAuth, 'requestApi'>;
  confirmDeviceWork: ConfirmDeviceWork;
};

/** Asks the user; an app that is to be inspected has to be one of the project's, and is shown by its name. */
export function createConfirmAutomationConsent({ auth, confirmDeviceWork }: ConfirmAutomationConsentOptions) {
  return async function confirmAutomationConsent(
    request: AutomationConsentRequest,
    device: DeviceInfo,
    signal: AbortSignal,
  ): Promise<boolean> {
    if (request.purpose !== 'inspect') return confirmDeviceWork(request, device, signal);
    const appName = await readAppName(auth, request);
    // Only undefined stops the question; an empty name is still a string and goes on.
    return appName !== undefined && confirmDeviceWork({ ...request, appName }, device, signal);
  };
}

async function readAppName(
  auth: Pick<DesktopAuth, 'requestApi'>,
  { projectId, appId }: AutomationConsentRequest,
): Promise<string | undefined> {
  if (!projectId || !appId) return undefined;
  // Encoded so that an id with a space or an `&` stays one query value: `project 1` becomes
  // `project%201`.
  const path = `/api/mobile-automation/apps?projectId=${encodeURIComponent(projectId)}`;
  const { status, data } = await auth.requestApi({ path });
  // The shape of the body is not known, so null or a missing list has to end in undefined, not in
  // a TypeError.
  const apps = (data as { data?: unknown } | null)?.data;
  if (status !== 200 || !Array.isArray(apps)) return undefined;
  const name: unknown = apps.find((app) => app?.id === appId)?.name;
  return typeof name === 'string' ? name.slice(0, 100).replace(/[\r\n\t]/g, ' ') : undefined;
}
