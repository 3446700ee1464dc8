import { Button, Text } from '@mantine/core';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './device-connection.css';
import { isWorkerActive } from './is-worker-active.ts';

type Props = {
  worker: WorkerState;
  /** The name of the device that the worker takes runs for. */
  deviceName: string | undefined;
  isStopping: boolean;
  onStop: () => void;
};

/** Says that this computer takes queued runs, and lets the user end that. */
export function ActiveWorker({ worker, deviceName, isStopping, onStop }: Props) {
  const { t } = useTranslation();
  const { status } = worker;
  if (!isWorkerActive(worker)) return null;
  return (
    <div className="vostrel-desktop-device-connection__worker">
      <Text size="sm" role="status">
        {[t(`desktopWorker.status.${status}`), deviceName].filter(Boolean).join(' · ')}
      </Text>
      <Button variant="default" size="xs" loading={isStopping || status === 'stopping'} onClick={onStop}>
        {t('desktopWorker.stop')}
      </Button>
    </div>
  );
}
