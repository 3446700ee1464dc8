import { Alert, Progress, Text } from '@mantine/core';
import { TERMINAL_RUN_STATUSES } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useWorkerState } from '../devices/connection/use-worker-state.ts';
import { workerHindrance } from '../devices/connection/worker-hindrance.ts';
import type { BatchItemProgress } from './run-runner-batch.ts';

type Props = {
  progress: ReadonlyMap<string, BatchItemProgress>;
  total: number;
  /** It ended by itself or was stopped, without a failure. */
  hasEnded: boolean;
  isRunning: boolean;
  isStopping: boolean;
  isServiceSilent: boolean;
};

/** How far the batch is, and how it ended. */
export function BatchOutcome({ progress, total, hasEnded, isRunning, isStopping, isServiceSilent }: Props) {
  const { t } = useTranslation();
  const done = [...progress.values()].filter(({ status }) => TERMINAL_RUN_STATUSES.includes(status)).length;
  const text = t('runnerBatch.progress', { done, total });
  return (
    <div className="vostrel-desktop-runner-batch__progress">
      <Text size="sm">{text}</Text>
      <Progress value={total === 0 ? 0 : (100 * done) / total} aria-label={text} />
      <Text size="sm" role="status">
        {hasEnded && t(done === total ? 'runnerBatch.completed' : 'runnerBatch.halted')}
        {isStopping && t('runnerBatch.stopping')}
      </Text>
      {isServiceSilent && (
        <Alert color="yellow" role="alert">
          {t('runnerBatch.serviceSilent')}
        </Alert>
      )}
      {isRunning && <WorkerObstacle />}
    </div>
  );
}

/** Says why the worker takes no runs; without it the batch would only seem to wait. */
function WorkerObstacle() {
  const { t } = useTranslation();
  const hindrance = workerHindrance(useWorkerState(true).state.data);
  return (
    hindrance && (
      <Alert color="yellow" role="alert">
        {t(hindrance)}
      </Alert>
    )
  );
}
