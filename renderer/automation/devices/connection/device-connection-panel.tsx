import { Alert, Badge, Button, Center, Loader, Text } from '@mantine/core';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { SettingsSection } from '../../../core/controls/settings/settings-section.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ConnectedDeviceList } from './connected-device-list.tsx';
import './device-connection.css';
import { useDeviceConnection } from './use-device-connection.ts';
import { useWorkerState } from './use-worker-state.ts';
import { workerBlockedReasonKey } from './worker-blocked-reason-key.ts';
import { WorkerRunSummary } from './worker-run-summary.tsx';

type Props = {
  /** The selected project; empty when there is none. */
  projectId: string;
  userSession: { userId: string } | null;
  serverUrl: string;
  isOnline: boolean;
  devices?: DeviceInfo[];
  /** Lists the devices again. */
  onRefresh: () => void;
  refreshFailed?: boolean;
  /** Absent while the screens cannot be switched. */
  onOpenWorkerRun?: (task: WorkerTask) => void;
};

/** Whether this computer can run the project's tests, on which devices, and what it runs now. */
export function DeviceConnectionPanel({
  projectId,
  userSession,
  serverUrl,
  isOnline,
  devices = [],
  onRefresh,
  refreshFailed = false,
  onOpenWorkerRun,
}: Props) {
  const { t } = useTranslation();
  const scope = { serverUrl, userId: userSession?.userId ?? '' };
  const isLive = userSession !== null && isOnline;
  const connection = useDeviceConnection(scope, projectId, isLive);
  const { state: workerRead } = useWorkerState(scope, isLive);
  const worker = isLive ? workerRead.data : undefined;
  const { isPreparing, isReady } = connection;
  const hasFailed = connection.hasFailed || refreshFailed;

  const standing = () => {
    if (!isLive) return 'offline';
    if (isPreparing) return 'preparing';
    return isReady ? 'ready' : 'notReady';
  };
  const color = () => {
    if (isLive && isReady) return 'green';
    return hasFailed ? 'red' : 'gray';
  };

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
      {worker?.task && (
        <WorkerRunSummary
          task={worker.task}
          scope={scope}
          running={worker.status === 'running'}
          currentProjectId={projectId}
          onOpen={onOpenWorkerRun}
        />
      )}
      {(worker?.blockedReason || worker?.status === 'blocked') && (
        <Alert color="yellow">{t(workerBlockedReasonKey(worker.blockedReason))}</Alert>
      )}
      {isPreparing && (
        <Center mih={120}>
          <Loader size="sm" aria-label={t('deviceConnection.preparing')} />
        </Center>
      )}
      {!projectId && <Text size="sm">{t('deviceConnection.noProject')}</Text>}
      {connection.isReadOnly && <Text size="sm">{t('deviceConnection.readOnly')}</Text>}
      {hasFailed && <Alert color="red">{t('deviceConnection.failed')}</Alert>}
      <ConnectedDeviceList
        key={`${serverUrl} ${scope.userId} ${projectId}`}
        scope={scope}
        devices={devices}
        worker={worker}
        isLive={isLive}
      />
      <Button
        className="vostrel-desktop-settings__action"
        variant="default"
        size="xs"
        loading={isPreparing}
        disabled={!isLive}
        onClick={() => {
          onRefresh();
          connection.renew();
        }}
      >
        {t('deviceConnection.refresh')}
      </Button>
    </SettingsSection>
  );
}
