/*
 * Turns an error from taking a capture or checking an element into an alert in the user's
 * language. Failures of an iOS session have a message component of their own; other errors are
 * looked up by their code, and a general text about the failed capture stands in for unknown ones.
 */
import { Alert } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import {
  iosSessionFailureCodeOf,
  isCleanupUnconfirmed,
} from '../../../shared/contracts/devices/ios-session-start-error.ts';
import { IosSessionFailureMessage } from '../../core/controls/states/ios-session-failure-message.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Texts by the code at the end of an error's message, which is all that reaches this process. */
const messageKeys: Record<string, MessageKey | undefined> = {
  BUSY: 'designCapture.busy',
  DEVICE_NOT_LEFT: 'desktopInspector.cleanupFailed',
  INSPECTOR_BUSY: 'designCapture.busy',
  WORKER_BUSY: 'designCapture.busy',
  ENGINE_UNAVAILABLE: 'desktopWorker.blocked.appium',
  INSPECTOR_SENSITIVE_SCREEN: 'desktopInspector.sensitiveScreen',
  INSPECTOR_FRAME_CHANGED: 'desktopInspector.screenChanged',
  INSPECTOR_APP_NOT_INSTALLED: 'desktopInspector.appMissing',
  INSPECTOR_STALE_CAPTURE: 'desktopInspector.validationFailed',
  INSPECTOR_TARGET_NOT_FOUND: 'desktopInspector.validationFailed',
  INSPECTOR_AMBIGUOUS_TARGET: 'desktopInspector.ambiguous',
  AUTOMATION_DEVICE_UNAVAILABLE: 'desktopRun.deviceUnavailable',
};

/** Says why there is no capture, or why an element of it can't be used. */
export function InspectorFailure({ error }: { error: unknown }) {
  const { t } = useTranslation();
  // Comes before the lookup by code: where it finds an iOS code, messageKeys is not used.
  const iosCode = iosSessionFailureCodeOf(error);
  // Takes the capitals and underscores that end the message: 'Error: WORKER_BUSY' gives
  // WORKER_BUSY. 'Invalid capture' ends in small letters and a thrown value may not be an Error;
  // both get the general text.
  const [code = ''] = (error instanceof Error && /[A-Z_]+$/.exec(error.message)) || [];
  return (
    <Alert color="red" role="alert" className="vostrel-desktop-inspector__failure">
      {iosCode ? (
        <IosSessionFailureMessage code={iosCode} cleanupUnconfirmed={isCleanupUnconfirmed(error)} />
      ) : (
        t(messageKeys[code] ?? 'desktopInspector.captureFailed')
      )}
    </Alert>
  );
}
