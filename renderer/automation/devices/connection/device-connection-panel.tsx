/*
 * Joins three sources into one settings section: the computer's devices and diagnostics, its
 * connection to the project, and the worker's state. The connection decides the badge and whether
 * the device list may start the worker; the worker's state decides the stop row, the run summary
 * and the hints. Devices are listed even without a project or a connection, so the panel stays
 * useful when no test can be run.
 */
import { Alert, Badge, Button, Center, Loader, Text } from '@mantine/core';
import { useRef } from 'react';
import type { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { usePassedFocus } from '../../../core/controls/focus/use-passed-focus.ts';
import { useApplicationFacts } from '../../../core/data/computer/use-application-facts.ts';
import { useComputer } from '../../../core/data/computer/use-computer.ts';
import { SettingsSection } from '../../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ConnectedDeviceList } from './connected-device-list.tsx';
import './device-connection.css';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { deviceFailureKey } from '../explain-device-failure.ts';
import { useDeviceNames } from '../virtual/use-device-names.ts';
import { ActiveWorker } from './active-worker.tsx';
import { isWorkerActive } from './is-worker-active.ts';
import { useDeviceConnection } from './use-device-connection.ts';
import { useWorkerStart } from './use-worker-start.ts';
import { useWorkerState } from './use-worker-state.ts';
import { workerHindrance } from './worker-hindrance.ts';
import { WorkerRunSummary } from './worker-run-summary.tsx';

type Props = {
  /** The selected project; empty when there is none. */
  projectId: string;
  onOpenWorkerRun: (task: WorkerTask) => void;
};

/** Whether this computer can run the project's tests, on which devices, and what it runs now. */
export function DeviceConnectionPanel({ projectId, onOpenWorkerRun }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  const { devices, diagnostics, ...computer } = useComputer();
  const { platform } = useApplicationFacts();
  const nameOf = useDeviceNames(isOnline);
  const connection = useDeviceConnection(projectId);
  const workerControl = useWorkerState(isOnline);
  // Receives the same `workerControl` that the panel reads, so starting and showing the worker
  // work on one state.
  const workerStart = useWorkerStart(projectId, workerControl);
  // Undefined while offline, even if a state was read before. This hides the stop row, the run
  // summary and the worker's own error, and leaves the device list without a start button.
  const worker = isOnline ? workerControl.state.data : undefined;
  const stopButton = useRef<HTMLButtonElement>(null);
  // `ActiveWorker` fills the ref only while the worker is active, hence the optional call.
  usePassedFocus(isWorkerActive(worker), () => stopButton.current?.focus());
  const hindrance = workerHindrance(worker);
  const { isPreparing, isReady } = connection;
  // Either source is enough for the general failure alert: reading the computer or connecting to
  // the project.
  const hasFailed = connection.hasFailed || computer.hasFailed;

  // The order matters: offline wins over everything, and preparing wins over ready. A connection
  // made earlier may still be ready in the data while the computer is offline, and the badge must
  // not say so.
  const standing = () => {
    if (!isOnline) return 'offline';
    if (isPreparing) return 'preparing';
    return isReady ? 'ready' : 'notReady';
  };
  // Decided apart from the text, so the two can differ: offline after a failure reads `offline` in
  // red, and offline with a ready connection reads `offline` in gray.
  const color = () => {
    if (isOnline && isReady) return 'green';
    return hasFailed ? 'red' : 'gray';
  };

  // The worker's error, a failed start and a failed stop share one alert, whose text comes from
  // the start failure if that has a key of its own. The device list is keyed by project, so
  // switching projects resets it and closes an open helpers dialog. It gets `workerStart` only
  // when the connection is ready.
  return (
    <SettingsSection
      title={t('deviceConnection.title')}
      badge={
        <Badge variant="light" color={color()} role="status">
          {t(`deviceConnection.${standing()}`)}
        </Badge>
      }
      description={t('deviceConnection.description')}
    >
      {worker && (
        <ActiveWorker
          worker={worker}
          deviceName={nameOf(devices.find(({ deviceId }) => deviceId === worker.deviceId)) ?? worker.deviceId}
          stopButton={stopButton}
          isStopping={workerControl.stop.isPending}
          onStop={() => workerControl.stop.mutate()}
        />
      )}
      {worker?.task && (
        <WorkerRunSummary
          task={worker.task}
          running={worker.status === 'running'}
          currentProjectId={projectId}
          onOpen={onOpenWorkerRun}
        />
      )}
      {hindrance && <Alert color="yellow">{t(hindrance)}</Alert>}
      {(worker?.status === 'error' || workerStart.failure || workerControl.stop.isError) && (
        <Alert color="red" role="alert">
          {t(deviceFailureKey(workerStart.failure) ?? 'desktopWorker.failed')}
        </Alert>
      )}
      {isPreparing && (
        <Center mih={120}>
          <Loader size="sm" aria-label={t('deviceConnection.preparing')} />
        </Center>
      )}
      {!projectId && <Text size="sm">{t('deviceConnection.noProject')}</Text>}
      {connection.isReadOnly && <Text size="sm">{t('deviceConnection.readOnly')}</Text>}
      {connection.isFull && <Alert color="yellow">{t('deviceConnection.projectLimit')}</Alert>}
      {hasFailed && (
        <Alert color="red" role="alert">
          {t('deviceConnection.failed')}
        </Alert>
      )}
      <ConnectedDeviceList
        key={projectId}
        devices={devices}
        // Only a Mac can see iPhones.
        issues={(diagnostics?.inventoryErrors ?? []).filter(
          (issue) => issue.platform === 'android' || platform === 'darwin',
        )}
        worker={worker}
        workerStart={isReady ? workerStart : undefined}
      />
      {workerStart.installationDialog}
      <Button
        className="vostrel-desktop-settings__action"
        variant="default"
        size="xs"
        loading={isPreparing}
        disabled={!isOnline}
        onClick={() => {
          // Reads the devices again whether or not there is a project.
          computer.refresh();
          // Does nothing for a user who can't write to the project, as `renew` checks that itself.
          connection.renew();
        }}
      >
        {t('deviceConnection.refresh')}
      </Button>
    </SettingsSection>
  );
}
