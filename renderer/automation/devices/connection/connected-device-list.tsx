/*
 * Lists the devices worth showing as cards and derives from the worker's state what each card
 * offers: its status, a start button, access to the helper apps. The cards and the namesake check
 * use the filtered `shown`, while the guide link and the helpers modal get their answer from the
 * full `devices`. Stopped virtual devices follow below while the computer is online.
 */
import { Card, Text } from '@mantine/core';
import { useState } from 'react';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { InventoryError } from '../../../../shared/contracts/devices/runner-diagnostics.ts';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { DeviceInventoryIssues } from '../engine/device-inventory-issues.tsx';
import { ConnectionGuideLink } from '../guide/connection-guide.tsx';
import { AndroidHelpersModal } from '../helpers/android-helpers-modal.tsx';
import { useDeviceNames } from '../virtual/use-device-names.ts';
import { ConnectedDeviceCard } from './connected-device-card.tsx';
import { StoppedVirtualDevices } from './stopped-virtual-devices.tsx';
import type { useWorkerStart } from './use-worker-start.ts';

type Props = {
  devices: DeviceInfo[];
  issues: InventoryError[];
  worker: WorkerState | undefined;
  /** Absent while this computer cannot run the project's tests. */
  workerStart: Pick<ReturnType<typeof useWorkerStart>, 'begin' | 'startingDeviceId'> | undefined;
};

/**
 * Typed as `unknown[]` so that `includes` accepts an undefined status. A worker whose state is not
 * known is not in the list, so no card offers a start then.
 */
const restingStates: readonly unknown[] = ['stopped', 'blocked', 'error'];

/** Where the tool is missing, no such device can have been connected yet. A tool that fails may hide connected ones. */
const isToolMissing = ({ code }: InventoryError) => code === 'UNAVAILABLE';

/** A phone is listed in any state, as its user looks for it; an emulator only while it runs. */
const isShown = ({ isRealDevice, status }: DeviceInfo) =>
  isRealDevice || (status !== 'OFFLINE' && status !== 'DISCONNECTED');

export function ConnectedDeviceList({ devices, issues, worker, workerStart }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  // Kept when the modal closes: only `isExamining` turns false, so the modal stays mounted with
  // its device and gets `opened` false instead of vanishing.
  const [examined, setExamined] = useState<DeviceInfo | null>(null);
  const [isExamining, setIsExamining] = useState(false);
  const shown = devices.filter(isShown);
  const nameOf = useDeviceNames(isOnline);

  // Both id and platform must match. The worker may be stopped, in which case this names the
  // device it served last.
  const isServed = ({ deviceId, platform }: DeviceInfo) =>
    worker?.deviceId === deviceId && worker.platform === platform;
  // The worker's state overrides the inventory: a phone listed as READY shows BUSY while the
  // worker runs a test on it, but stays READY while the worker is merely polling.
  const statusOf = (device: DeviceInfo) =>
    worker?.status === 'running' && isServed(device) ? 'BUSY' : device.status;
  // Two shown phones of model Galaxy with ids R3CW and R5TW are namesakes of each other. A hidden
  // emulator of the same model doesn't count, as only `shown` is searched.
  const hasNamesake = ({ deviceId, platform, model }: DeviceInfo) =>
    shown.some(
      (other) => other.platform === platform && other.model === model && other.deviceId !== deviceId,
    );
  // Uses the device's own status, not `statusOf`; a running worker is excluded anyway, as
  // `running` is not a resting state.
  const canStart = ({ status }: DeviceInfo) =>
    workerStart !== undefined && isOnline && status === 'READY' && restingStates.includes(worker?.status);
  const examine = (device: DeviceInfo) => {
    setExamined(device);
    setIsExamining(true);
  };

  return (
    <>
      <DeviceInventoryIssues issues={issues} />
      {shown.map((device) => (
        <ConnectedDeviceCard
          key={`${device.platform} ${device.deviceId}`}
          device={device}
          name={nameOf(device)}
          status={statusOf(device)}
          hasNamesake={hasNamesake(device)}
          isServed={isServed(device)}
          onOpenHelpers={isOnline && statusOf(device) === 'READY' ? () => examine(device) : undefined}
          startingDeviceId={workerStart?.startingDeviceId}
          onStartWorker={canStart(device) ? () => workerStart?.begin(device) : undefined}
        />
      ))}
      {shown.length === 0 && issues.every(isToolMissing) && (
        <Card withBorder padding="sm">
          <Text size="sm" fw={600}>
            {t('deviceConnection.empty')}
          </Text>
          <Text size="sm" c="dimmed">
            {t('deviceConnection.connectHelp')}
          </Text>
        </Card>
      )}
      {isOnline && <StoppedVirtualDevices />}
      <ConnectionGuideLink devices={devices} />
      {examined && (
        <AndroidHelpersModal
          key={examined.deviceId}
          opened={isExamining}
          device={examined}
          enabled={
            isOnline &&
            devices.some(
              ({ deviceId, platform, status }) =>
                deviceId === examined.deviceId && platform === 'android' && status === 'READY',
            )
          }
          onClose={() => setIsExamining(false)}
        />
      )}
    </>
  );
}
