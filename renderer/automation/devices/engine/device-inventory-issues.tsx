import { Alert } from '@mantine/core';
import { IosSessionFailureCode } from '../../../../shared/contracts/devices/ios-session-failure.ts';
import type { InventoryError } from '../../../../shared/contracts/devices/runner-diagnostics.ts';
import { IosSessionFailureMessage } from '../../../core/controls/states/ios-session-failure-message.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { androidSdkFolder } from '../host-runs.ts';
import { platformNames } from '../platform-names.ts';

const DEVICE_INVENTORY_ISSUE_KEYS = {
  UNAVAILABLE: 'desktopDevices.unavailable',
  TIMEOUT: 'desktopDevices.timeout',
  INVALID_OUTPUT: 'desktopDevices.invalidOutput',
  FAILED: 'desktopDevices.failed',
} as const;

type Props = { issues?: InventoryError[]; className?: string };

/** Says for which platforms devices could not be listed: an empty list alone would look like no device. */
export function DeviceInventoryIssues({ issues = [], className }: Props) {
  const { t } = useTranslation();
  const explain = ({ platform, code }: InventoryError) =>
    platform === 'android' && code === 'UNAVAILABLE'
      ? t('desktopDevices.adbMissing', { folder: androidSdkFolder() })
      : t(DEVICE_INVENTORY_ISSUE_KEYS[code], { platform: platformNames[platform] });
  return issues.map((issue) => (
    <Alert key={issue.platform} color="yellow" className={className}>
      {issue.platform === 'ios' && IosSessionFailureCode.safeParse(issue.iosSessionFailureCode).success ? (
        <IosSessionFailureMessage code={issue.iosSessionFailureCode} />
      ) : (
        explain(issue)
      )}
    </Alert>
  ));
}
