/*
 * Sums up a batch from the progress of its runs: a count and a bar, a closing line, and warnings
 * while it can't get on. Only runs with a terminal status count as done. An end with fewer done
 * than there are items is shown as halted, with the outcome of the test case that was begun last.
 */
import { Alert, Progress, Text } from '@mantine/core';
import { TERMINAL_RUN_STATUSES } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useWorkerState } from '../devices/connection/use-worker-state.ts';
import { workerHindrance } from '../devices/connection/worker-hindrance.ts';
import { outcomeKey } from '../words/code-words.ts';
import type { BatchItem, BatchItemProgress } from './run-runner-batch.ts';

type Props = {
  progress: ReadonlyMap<string, BatchItemProgress>;
  items: readonly BatchItem[];
  /** It ended by itself or was stopped, without a failure. */
  hasEnded: boolean;
  isRunning: boolean;
  isStopping: boolean;
  isServiceSilent: boolean;
};

/** How far the batch is, and how it ended. */
export function BatchOutcome({ progress, items, hasEnded, isRunning, isStopping, isServiceSilent }: Props) {
  const { t } = useTranslation();
  // A map keeps the order in which its keys were first set, and a later status of the same record
  // doesn't move it, so the last value belongs to the record begun last.
  const begun = [...progress.values()];
  const done = begun.filter(({ status }) => TERMINAL_RUN_STATUSES.includes(status)).length;
  const total = items.length;
  // With five items of which the third ends in ERROR, three are done, the bar stands at 60 and the
  // batch is halted.
  const isHalted = hasEnded && done < total;
  const last = begun.at(-1);
  const title = items.find(({ recordId }) => recordId === last?.recordId)?.title;
  const text = t('runnerBatch.progress', { done, total });
  return (
    <div className="vostrel-desktop-runner-batch__progress">
      <Text size="sm">{text}</Text>
      <Progress value={total === 0 ? 0 : (100 * done) / total} aria-label={text} />
      <Text size="sm" role="status">
        {hasEnded && t(isHalted ? 'runnerBatch.halted' : 'runnerBatch.completed')}
        {isStopping && t('runnerBatch.stopping')}
      </Text>
      {isHalted && last && title && (
        <Text size="sm" fw={600}>
          {t('runnerBatch.lastOutcome', {
            title,
            outcome: t(outcomeKey(last.status === 'COMPLETED' ? last.verdict : last.status)),
          })}
        </Text>
      )}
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
  // A component of its own, so the worker's state is read here only while the batch runs.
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
