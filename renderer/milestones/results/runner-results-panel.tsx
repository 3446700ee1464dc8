import { Alert, Group, Stack, Text, Title } from '@mantine/core';
import { useState } from 'react';
import { WebExecutionPanel } from '../../automation/web-runs/panel/web-execution-panel.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useCopy } from '../../core/controls/use-copy.ts';
import { testPlanQuery } from '../../core/data/milestones/test-plans.ts';
import { testRunnerQuery } from '../../core/data/milestones/test-runners.ts';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { recordPageQuery } from '../../core/data/test-records/test-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { PageButtons } from '../page-buttons.tsx';
import { RecordStepResults } from './record-step-results.tsx';
import { RunnerCaseAssignForm } from './runner-case-assign-form.tsx';
import { RunnerRecordsTable } from './runner-records-table.tsx';
import './runner-results.css';
import { ShareRunnerButton } from './share-runner-button.tsx';
import { useLastFound } from './use-last-found.ts';

type Props = {
  projectId: string;
  runnerId: string;
  /** Off while offline. */
  enabled: boolean;
  canWrite: boolean;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** What a runner has tested so far, and a way to give it more test cases. */
export function RunnerResultsPanel(props: Props) {
  const { projectId, runnerId, enabled, canWrite, navigate } = props;
  const { t } = useTranslation();
  const [page, setPage] = useState(1);
  const [selected, setSelected] = useState({ recordId: '', isSought: false });
  const link = useCopy();
  const runner = useDesktopQuery(testRunnerQuery(runnerId, projectId), enabled);
  const plan = useDesktopQuery(testPlanQuery(runner.data?.testPlanId ?? '', projectId), enabled);
  const records = useDesktopQuery(
    recordPageQuery({ projectId, testRunnerId: runnerId, page, size: 20 }),
    enabled,
  );
  const found = useLastFound(records);
  const queries = [runner, plan, records];
  const failure = queries.map(({ failureReason, error }) => failureReason ?? error).find(Boolean);
  const isCompleted = plan.data?.milestone?.status === 'DONE';
  const takesCases = canWrite && plan.data?.milestone && !isCompleted;

  return (
    <Stack gap="md" className="vostrel-runner-results">
      <WorkspaceStateView
        loading={enabled && !found && !failure}
        error={failure ?? link.failure}
        retry={enabled ? () => void Promise.all(queries.map((query) => query.refetch())) : undefined}
        isRetrying={queries.some((query) => query.isFetching)}
        centered={false}
      />
      {runner.data && (
        <Group justify="space-between" align="flex-start" wrap="nowrap">
          <div>
            <Title order={3} size="h4" lang={writtenLanguage(runner.data.name)}>
              {runner.data.name}
            </Title>
            <Text size="sm" c="dimmed" lang={writtenLanguage(plan.data?.title ?? '')}>
              {plan.data?.title}
            </Text>
          </div>
          <ShareRunnerButton
            projectId={projectId}
            milestoneId={plan.data?.milestoneId}
            runnerId={runnerId}
            link={link}
          />
        </Group>
      )}
      {!enabled && <Alert color="yellow">{t('desktopWorkspace.offline')}</Alert>}
      {isCompleted && <Alert color="gray">{t('desktopWorkspace.completed')}</Alert>}
      {takesCases && (
        <RunnerCaseAssignForm
          projectId={projectId}
          runnerId={runnerId}
          enabled={enabled}
          assigned={(recordId) => setSelected({ recordId, isSought: false })}
        />
      )}
      <WorkspaceStateView empty={found?.data.length === 0} centered={false} />
      {found && found.data.length > 0 && (
        <RunnerRecordsTable
          records={found.data}
          selectedId={selected.recordId}
          onSelect={(recordId) => setSelected({ recordId, isSought: true })}
        />
      )}
      <PageButtons
        page={page}
        found={found}
        disabled={!enabled}
        onChange={(next) => {
          setPage(next);
          setSelected({ recordId: '', isSought: false });
        }}
      />
      {selected.recordId && plan.data?.platform === 'WEB' && (
        <WebExecutionPanel
          key={`runs of ${selected.recordId}`}
          projectId={projectId}
          recordId={selected.recordId}
          readOnly={!canWrite || isCompleted}
          enabled={enabled}
          navigate={navigate}
        />
      )}
      {selected.recordId && (
        <RecordStepResults {...selected} key={selected.recordId} projectId={projectId} enabled={enabled} />
      )}
    </Stack>
  );
}
