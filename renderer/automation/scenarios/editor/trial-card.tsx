import { Text, Title } from '@mantine/core';
import { memo } from 'react';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { ActiveWorkerNotice } from '../../devices/connection/active-worker-notice.tsx';
import { DesktopDeviceSelect } from '../../devices/select/desktop-device-select.tsx';
import { element } from './steps/editor-classes.ts';
import { TrialRun } from './trial-run.tsx';
import type { EditorActions } from './use-scenario-editor.ts';
import { useScenarioPlace } from './use-scenario-place.ts';
import { useTrialDevice } from './use-trial-device.ts';

type Props = {
  projectId: string;
  testCaseId: string;
  appId: string;
  /** The chosen device's id at the service. */
  deviceId: string;
  runId: string;
  isBusy: boolean;
  actions: EditorActions;
};

/**
 * Tries single steps on a device, and shows the result of the last one. It reads its own data, so that typing in a step
 * doesn't redraw it.
 */
export const TrialCard = memo(function TrialCard(props: Props) {
  const { projectId, appId, deviceId, runId, isBusy, actions } = props;
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  const place = useScenarioPlace(props);
  const trial = useTrialDevice({ ...props, place });
  const { agent, agentDevices, worker } = trial;
  const failure = useStandingFailure(agentDevices, agent, worker.state);
  return (
    <section className={element('trial-card')} aria-label={t('desktopScenario.trial')}>
      <Title order={3} size="h6">
        {t('desktopScenario.trial')}
      </Title>
      {runId && (
        <TrialRun
          projectId={projectId}
          runId={runId}
          trial={trial}
          isBusy={isBusy}
          onStartWorker={actions.startWorker}
        />
      )}
      <Text size="xs" c="dimmed">
        {t('desktopScenario.trialNotice')}
      </Text>
      <DesktopDeviceSelect
        contextKey={`${projectId}:${appId}:trial`}
        platform={place.app?.platform === 'IOS' ? 'ios' : 'android'}
        className={element('trial-device')}
        label={t('desktopRun.device')}
        data={trial.offered}
        value={deviceId || null}
        onChange={actions.chooseTrialDevice}
        onPrepared={async (started) => {
          const { data: known = [] } = await agentDevices.refetch();
          return known.find(({ deviceKey }) => deviceKey === started.deviceId)?.id ?? null;
        }}
        disabled={isBusy || !isOnline || !place.app}
      />
      <ActiveWorkerNotice />
      <WorkspaceStateView
        loading={isFirstLoading(agentDevices) || isFirstLoading(agent)}
        error={failure}
        centered={false}
      />
    </section>
  );
});
