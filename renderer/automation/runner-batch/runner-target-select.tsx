import { Alert, Stack, Text } from '@mantine/core';
import { useEffect, useEffectEvent } from 'react';
import { PagedChoice } from '../../core/controls/paged-choice.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { isFirstLoading, useStandingFailure } from '../../core/data/reading/use-standing-failure.ts';
import { recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { platformNameOf } from '../devices/platform-names.ts';
import { type TargetStep, targetSteps, useRunnerTarget } from './use-runner-target.ts';

/** The record that a run's result is meant for. */
export type RunnerTarget = {
  projectId: string;
  testCaseId: string;
  platform: 'ANDROID' | 'IOS';
  testRunnerId: string;
  testCaseRecordId: string;
};

const labels = {
  milestone: 'desktopReflection.milestone',
  plan: 'desktopWorkspace.plan',
  runner: 'desktopReflection.runner',
  record: 'desktopReflection.record',
} as const;

type Props = {
  projectId: string;
  testCaseId: string;
  /** Missing while no app is chosen. */
  platform?: RunnerTarget['platform'];
  enabled: boolean;
  disabled: boolean;
  /** Called with undefined while the choice is incomplete. */
  onChange: (target: RunnerTarget | undefined) => void;
};

/** Chooses a milestone, a plan and a runner, and then the runner's record of a test case. */
export function RunnerTargetSelect({ disabled, onChange, ...context }: Props) {
  const { t } = useTranslation();
  const { projectId, testCaseId, platform, enabled } = context;
  const way = useRunnerTarget({ ...context, platform });
  const { choices, lists, offers, open } = way;
  const reads = Object.values(lists);
  const failure = useStandingFailure(...reads);
  const isComplete = enabled && !failure && !open;

  const report = useEffectEvent((testRunnerId: string, testCaseRecordId: string) =>
    onChange(
      isComplete && platform
        ? { projectId, testCaseId, platform, testRunnerId, testCaseRecordId }
        : undefined,
    ),
  );
  const [testRunnerId, testCaseRecordId] = isComplete ? [choices.runner.id, choices.record.id] : ['', ''];
  useEffect(() => report(testRunnerId, testCaseRecordId), [testRunnerId, testCaseRecordId]);

  const options = {
    milestone: offers.milestone?.map(({ id, title }) => ({ value: id, label: title })),
    plan: offers.plan?.map((plan) => ({
      value: plan.id,
      label: `${plan.title} (${platformNameOf(plan.platform)})`,
    })),
    runner: offers.runner?.map(({ id, name }) => ({ value: id, label: name })),
    record: offers.record?.map(({ id, testCase, status }) => ({
      value: id,
      label: `${testCase?.title ?? id} (${t(recordStatusLabelKey(status))})`,
    })),
  };
  const isReachable = (step: TargetStep) => !open || targetSteps.indexOf(step) <= targetSteps.indexOf(open);
  const readAgain = () => {
    for (const read of reads) if (read.isError) void read.refetch();
  };

  return (
    <Stack gap="sm" className="vostrel-desktop-runner-target">
      <Text size="sm">{t('desktopRun.runnerContext')}</Text>
      {targetSteps.map((step) => (
        <PagedChoice
          key={step}
          label={t(labels[step])}
          data={options[step]}
          value={choices[step].id}
          onChange={(id) => way.choose(step, id)}
          pages={{
            page: choices[step].page,
            totalPages: lists[step].data?.pagination.totalPages,
            onChange: (page) => way.turn(step, page),
          }}
          required
          disabled={!enabled || disabled || Boolean(failure) || !isReachable(step)}
        />
      ))}
      {open === 'record' && offers.record?.length === 0 && (
        <Text size="sm">{t('desktopRun.runnerRecordRequired')}</Text>
      )}
      {open === 'milestone' && choices.milestone.id && offers.milestone && (
        <Alert color="yellow" role="alert">
          {t('desktopRun.runnerUnavailable')}
        </Alert>
      )}
      <WorkspaceStateView
        loading={reads.some(isFirstLoading)}
        error={failure}
        retry={readAgain}
        isRetrying={reads.some(({ isFetching }) => isFetching)}
        centered={false}
      />
    </Stack>
  );
}
