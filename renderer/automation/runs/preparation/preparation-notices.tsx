/*
 * Lists the obstacles to the chosen run above the queue button, along with the general
 * requirements. Unlike refuseRun, which answers with the first reason that applies, this shows all
 * that apply at once, in the order of the table. Both share the checks for kept data and a busy
 * worker, so these two can't disagree.
 */
import { Alert, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ActiveWorkerNotice } from '../../devices/connection/active-worker-notice.tsx';
import { isWorkerElsewhere, wantsKeptData } from './refuse-run.ts';
import { isRunnable } from './run-offers.ts';
import type { RunPreparation } from './use-run-preparation.ts';

/** Says what stands in the way of the run that is being chosen, and what helps. */
export function PreparationNotices({ preparation }: { preparation: RunPreparation }) {
  const { t } = useTranslation();
  const { choice, app, offers, reads, runs } = preparation;
  // A read without data raises no notice: hence the comparisons with true, false and undefined,
  // and the checks for data before an empty list counts as "none". Each message appears once in
  // the table, as it also serves as the React key.
  const notices: [boolean, MessageKey][] = [
    // Only those who may write can connect a computer in the settings.
    [reads.rights?.canWrite === false, 'deviceConnection.readOnly'],
    [
      reads.rights?.canWrite === true &&
        reads.agent.data !== undefined &&
        reads.agent.data.status !== 'registered',
      'desktopRun.noAgent',
    ],
    [
      Boolean(choice.testCaseId && app && runs.versions.data) && offers.versions.length === 0,
      'desktopRun.noVersion',
    ],
    [Boolean(app && runs.devices.data) && offers.devices.length === 0, 'desktopRun.noDevice'],
    [wantsKeptData(preparation), 'desktopRun.iphoneKeepsData'],
    [isWorkerElsewhere(preparation), 'desktopRun.workerBusy'],
  ];
  // The blue alert speaks of the version alone, so it can stand beside yellow notices about the
  // device or the worker.
  return (
    <>
      <Text size="xs" c="dimmed" className="vostrel-desktop-exec__requirements">
        {t('desktopRun.requirements')}
      </Text>
      {isRunnable(preparation.version) && (
        <Alert color="blue" className="vostrel-desktop-exec__eligibility">
          {t('desktopRun.eligibility.READY')}
        </Alert>
      )}
      {notices
        .filter(([applies]) => applies)
        .map(([, key]) => (
          <Alert
            key={key}
            color="yellow"
            // Until an app is chosen they stand there from the start.
            role={app ? 'alert' : undefined}
            className="vostrel-desktop-exec__notice"
          >
            {t(key)}
          </Alert>
        ))}
      {isWorkerElsewhere(preparation) && <ActiveWorkerNotice />}
    </>
  );
}
