import { Alert } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { iosFailureHelpKeys } from '../../../shared/contracts/devices/ios-failure-help.ts';
import { IosSessionFailureMessage } from '../../core/controls/states/ios-session-failure-message.tsx';
import {
  DESIGN_CAPTURE_MESSAGE_KEYS,
  DesignCaptureClientError,
} from '../../core/data/computer/design-capture-client-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/** Says why the app did not open, and whether the device may still be held. */
export function StartFailure({ error }: { error: unknown }) {
  const { t } = useTranslation();
  const { code, cleanupUnconfirmed = false } = error instanceof DesignCaptureClientError ? error : {};
  const messageKeys: Record<string, MessageKey | undefined> = DESIGN_CAPTURE_MESSAGE_KEYS;
  return (
    <Alert color="red" role="alert" className="vostrel-desktop-design-capture__failure">
      {iosFailureHelpKeys(code) ? (
        <IosSessionFailureMessage code={code} cleanupUnconfirmed={cleanupUnconfirmed} />
      ) : (
        [
          t((code && messageKeys[code]) ?? 'designCapture.startFailed'),
          cleanupUnconfirmed && t('iosSessionFailure.cleanupUnconfirmed'),
        ]
          .filter(Boolean)
          .join(' ')
      )}
    </Alert>
  );
}
