import { Badge, Button, Card, Text } from '@mantine/core';
import { useRef } from 'react';
import type { DeviceInfo, DeviceStatus } from '../../../../shared/contracts/devices/device-info.ts';
import { usePassedFocus } from '../../../core/controls/focus/use-passed-focus.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { platformNames } from '../platform-names.ts';

type Props = {
  device: DeviceInfo;
  name: string | undefined;
  /** The status to show: a device that runs a test counts as busy. */
  status: DeviceStatus;
  /** Another device has the same name, so the id is shown too. */
  hasNamesake: boolean;
  /** The worker takes runs for it, or has done so last. */
  isServed: boolean;
  /** Shows the helper apps of an Android device; absent while they cannot be read. */
  onOpenHelpers?: () => void;
  /** Makes the device take queued runs; absent while it can't. */
  onStartWorker?: () => void;
  /** The device whose start is under way; no other one can be started meanwhile. */
  startingDeviceId?: string | undefined;
};

const statusColors: Partial<Record<DeviceStatus, string>> = {
  READY: 'green',
  BUSY: 'blue',
  UNAUTHORIZED: 'orange',
};

export function ConnectedDeviceCard({
  device,
  name,
  status,
  hasNamesake,
  isServed,
  onOpenHelpers,
  onStartWorker,
  startingDeviceId,
}: Props) {
  const { t } = useTranslation();
  const { platform, platformVersion = '', isRealDevice, deviceId } = device;
  const platformName = platformNames[platform];
  const title = name ?? platformName;
  const ownName = [title, ...(hasNamesake ? [deviceId] : [])].join(' · ');
  // Some tools put the platform's name before the version.
  const system = [platformName, platformVersion.replace(/^(?:ios|android)\s*/i, '')]
    .filter(Boolean)
    .join(' ');
  const start = useRef<HTMLButtonElement>(null);
  usePassedFocus(isServed && onStartWorker !== undefined, () => start.current?.focus());
  const kind = t(isRealDevice ? 'deviceConnection.realDevice' : 'deviceConnection.simulator');
  return (
    <Card withBorder padding="sm" className="vostrel-desktop-device-connection__device">
      <div className="vostrel-desktop-device-connection__device-text">
        <div className="vostrel-desktop-device-connection__device-name">
          <Text size="sm" fw={600}>
            {title}
          </Text>
          <Badge variant="light" color={statusColors[status] ?? 'gray'}>
            {t(`deviceConnection.status.${status}`)}
          </Badge>
        </div>
        <Text size="xs" c="dimmed">
          {[system, kind, ...(hasNamesake ? [deviceId] : [])].join(' · ')}
        </Text>
        {device.status === 'UNAUTHORIZED' && <Text size="xs">{t('deviceConnection.permissionHelp')}</Text>}
      </div>
      <div className="vostrel-desktop-device-connection__device-actions">
        {onStartWorker && (
          <Button
            ref={start}
            variant="default"
            size="compact-xs"
            aria-label={`${t('desktopWorker.start')}: ${ownName}`}
            loading={startingDeviceId === deviceId}
            disabled={startingDeviceId !== undefined}
            onClick={onStartWorker}
          >
            {t('desktopWorker.start')}
          </Button>
        )}
        {platform === 'android' && (
          <Button
            variant="default"
            size="compact-xs"
            aria-label={`${t('androidHelpers.open')}: ${ownName}`}
            disabled={!onOpenHelpers}
            onClick={onOpenHelpers}
          >
            {t('androidHelpers.open')}
          </Button>
        )}
      </div>
    </Card>
  );
}
