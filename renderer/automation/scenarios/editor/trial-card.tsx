import { Text, Title } from '@mantine/core';
import { WorkspaceStateView } from '../../../core/controls/workspace-state-view.tsx';
import type { DesktopScope } from '../../../core/data/desktop-scope.ts';
import { isFirstLoading, useStandingFailure } from '../../../core/data/use-standing-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { DesktopDeviceSelect } from '../../devices/select/desktop-device-select.tsx';
import { element } from './editor-classes.ts';
import { TrialRun } from './trial-run.tsx';
import type { ScenarioEditor } from './use-scenario-editor.ts';

type Props = { scope: DesktopScope; isOnline: boolean; editor: ScenarioEditor };

/** Where single steps are tried, and what came of the last one. */
export function TrialCard({ scope, isOnline, editor }: Props) {
  const { t } = useTranslation();
  const { work, place, trial, actions, isBusy } = editor;
  const { agent, agentDevices, worker } = trial;
  const { projectId, appId } = work.draft;
  const failure = useStandingFailure(agentDevices, agent, worker.state);
  return (
    <section className={element('card')}>
      <Title order={3} size="h5">
        {t('desktopScenario.trial')}
      </Title>
      <Text size="xs" c="dimmed">
        {t('desktopScenario.trialNotice')}
      </Text>
      <DesktopDeviceSelect
        scope={scope}
        contextKey={`${projectId}:${appId}:trial`}
        platform={place.app?.platform === 'IOS' ? 'ios' : 'android'}
        className={element('trial-device')}
        label={t('desktopRun.device')}
        data={trial.offered}
        value={work.trialDeviceId || null}
        onChange={actions.chooseTrialDevice}
        onPrepared={async ({ deviceId }) => {
          const { data: known = [] } = await agentDevices.refetch();
          return known.find(({ deviceKey }) => deviceKey === deviceId)?.id ?? null;
        }}
        disabled={isBusy || !isOnline || !place.app}
      />
      <WorkspaceStateView
        loading={isFirstLoading(agentDevices) || isFirstLoading(agent)}
        error={failure}
        centered={false}
      />
      {work.trialRunId && (
        <TrialRun
          scope={scope}
          isOnline={isOnline}
          projectId={projectId}
          runId={work.trialRunId}
          trial={trial}
          isBusy={isBusy}
          onStartWorker={actions.startWorker}
        />
      )}
    </section>
  );
}
