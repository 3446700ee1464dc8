/*
 * Renders one row with the worker's status, its device name and a stop button, or nothing while
 * the worker is inactive. It holds no state: the parent passes in the worker and the pending flag,
 * and stops the worker through `onStop`.
 */
import { Button, Text } from '@mantine/core';
import type { Ref } from 'react';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { useAnnouncement } from '../../../core/controls/news/use-announcement.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './device-connection.css';
import { isWorkerActive } from './is-worker-active.ts';

type Props = {
  worker: WorkerState;
  /** The name of the device that the worker takes runs for. */
  deviceName: string | undefined;
  isStopping: boolean;
  stopButton?: Ref<HTMLButtonElement>;
  onStop: () => void;
};

/** Says that this computer takes queued runs, and lets the user end that. */
export function ActiveWorker({ worker, deviceName, isStopping, stopButton, onStop }: Props) {
  const { t } = useTranslation();
  const { status } = worker;
  const isActive = isWorkerActive(worker);
  // A missing name is filtered out, so the status then stands alone without a trailing separator.
  const standing = [t(`desktopWorker.status.${status}`), deviceName].filter(Boolean).join(' · ');
  // Called ahead of the early return, since hooks must run in every render.
  useAnnouncement(isActive ? standing : undefined);
  if (!isActive) return null;
  return (
    <div className="vostrel-desktop-device-connection__worker">
      <Text size="sm">{standing}</Text>
      <Button
        ref={stopButton}
        variant="default"
        size="xs"
        loading={isStopping || status === 'stopping'}
        onClick={onStop}
      >
        {t('desktopWorker.stop')}
      </Button>
    </div>
  );
}
