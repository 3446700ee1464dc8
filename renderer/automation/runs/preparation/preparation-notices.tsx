import { Alert, Button, Text } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ActiveWorkerNotice } from '../../devices/connection/active-worker-notice.tsx';
import type { RunPanelProps } from '../run-panel-props.ts';
import { isWorkerElsewhere, wantsKeptData } from './refuse-run.ts';
import { isRunnable } from './run-offers.ts';
import type { RunPreparation } from './use-run-preparation.ts';

type Props = Pick<RunPanelProps, 'onOpenScenario'> & { preparation: RunPreparation };

/** Says what stands in the way of the run that is being chosen, and what helps. */
export function PreparationNotices({ preparation, onOpenScenario }: Props) {
  const { t } = useTranslation();
  const { choice, app, offers, reads, runs } = preparation;
  // Where no version can be run, nobody should have to choose one to learn why.
  const version = preparation.version ?? (offers.versions.some(isRunnable) ? undefined : offers.versions[0]);
  const { projectId, testCaseId } = choice;
  const reason = version?.runEligibility?.reason ?? 'UNAVAILABLE';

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
  return (
    <>
      <Text size="xs" c="dimmed" className="vostrel-desktop-exec__requirements">
        {t('desktopRun.requirements')}
      </Text>
      {version && (
        <Alert
          color={isRunnable(version) ? 'blue' : 'yellow'}
          role={isRunnable(version) ? undefined : 'alert'}
          className="vostrel-desktop-exec__eligibility"
        >
          {t(`desktopRun.eligibility.${isRunnable(version) ? 'READY' : reason}`)}
          {reads.canWrite && !isRunnable(version) && reason !== 'UNAVAILABLE' && (
            <Button
              size="xs"
              variant="default"
              display="block"
              mt="xs"
              onClick={() => onOpenScenario({ projectId, testCaseId, versionId: version.id })}
            >
              {t('desktopRun.openMissing.scenario')}
            </Button>
          )}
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
