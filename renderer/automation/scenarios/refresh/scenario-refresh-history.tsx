import { Badge, Button, Group, Loader, Text, Title } from '@mantine/core';
import { useId } from 'react';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import {
  SCENARIO_REFRESH_PHASE_KEYS,
  SCENARIO_REFRESH_STATUS_KEYS,
} from '../../../core/data/scenario-authoring/message-keys.ts';
import type { RefreshJob } from '../../../core/data/scenario-authoring/refresh-records.ts';
import { useScenarioRefreshState } from '../../../core/data/scenario-authoring/use-scenario-refresh.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { discoveryErrorKey } from '../../../core/errors/discovery-error-key.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { RefreshSelection } from './refresh-selection.ts';
import './scenario-refresh.css';
import { ScenarioRefreshSettingsForm } from './scenario-refresh-settings-form.tsx';

type Props = {
  projectId: string;
  testCaseId: string;
  enabled: boolean;
  /** Whether scenarios can be written for the project at all. */
  supported: boolean;
  disabled: boolean;
  selection: RefreshSelection;
  /** Shows the candidate that came of a refresh. */
  onCandidate: (generationId: string) => void;
};

/** The setting for automatic refreshes of scenarios, and those that a test case has had. */
export function ScenarioRefreshHistory({ enabled, ...props }: Props) {
  return enabled && <RefreshHistory {...props} />;
}

function RefreshHistory({ testCaseId, onCandidate, ...setting }: Omit<Props, 'enabled'>) {
  const { t, language } = useTranslation();
  const titleId = useId();
  const { projectId } = setting;
  const state = useScenarioRefreshState(projectId, testCaseId, true);
  const { data } = state;
  const error = useStandingFailure(state);
  const { isReloading, reload } = useReload(state.refetch);
  return (
    <section className="vostrel-desktop-scenario-refresh" aria-labelledby={titleId}>
      <Title order={4} size="h6" id={titleId}>
        {t('scenarioRefresh.title')}
      </Title>
      {isFirstLoading(state) && <Loader size="sm" aria-label={t('scenarioRefresh.loading')} />}
      {error !== null && (
        <FailureAlert
          color="orange"
          action={t('scenarioRefresh.reload')}
          onAction={reload}
          isBusy={isReloading}
        >
          {describeApiError(error, language).message}
        </FailureAlert>
      )}
      {data && (
        <ScenarioRefreshSettingsForm {...setting} setting={data.setting} blockedByError={error !== null} />
      )}
      {data && error === null && (
        <>
          <Group justify="space-between" gap="xs">
            <Title order={5} size="h6">
              {t('scenarioRefresh.history')}
            </Title>
            <Button variant="default" size="xs" loading={isReloading} onClick={reload}>
              {t('scenarioRefresh.reload')}
            </Button>
          </Group>
          {data.jobs.length === 0 && <Text size="sm">{t('scenarioRefresh.empty')}</Text>}
          <ul className="vostrel-desktop-scenario-refresh__jobs">
            {data.jobs.map((job) => (
              <Job key={job.id} job={job} onOpen={setting.disabled ? undefined : onCandidate} />
            ))}
          </ul>
        </>
      )}
    </section>
  );
}

type JobProps = { job: RefreshJob; onOpen: ((generationId: string) => void) | undefined };

function Job({ job, onOpen }: JobProps) {
  const { t, language } = useTranslation();
  const { generationId, errorCode } = job;
  return (
    <li className="vostrel-desktop-scenario-refresh__job">
      <Badge variant="light" color={job.status === 'FAILED' ? 'red' : 'gray'}>
        {t(SCENARIO_REFRESH_STATUS_KEYS[job.status])}
      </Badge>
      <Text size="sm">
        {t(SCENARIO_REFRESH_PHASE_KEYS[job.phase])} · {formatMoment(language, job.createdAt)}
      </Text>
      {errorCode && (
        <Text size="sm" c="red">
          {t(discoveryErrorKey(errorCode) ?? 'scenarioRefresh.failed')}
        </Text>
      )}
      {generationId && (
        <Button
          variant="default"
          size="xs"
          aria-label={`${t('scenarioRefresh.openCandidate')}: ${formatMoment(language, job.createdAt)}`}
          disabled={!onOpen}
          onClick={() => onOpen?.(generationId)}
        >
          {t('scenarioRefresh.openCandidate')}
        </Button>
      )}
    </li>
  );
}
