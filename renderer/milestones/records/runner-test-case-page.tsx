/*
 * Shows a runner's test case inside RunnerFrame, with the runner's manager at the right of the
 * header. The frame loads the plan, and its platform decides whether web execution is offered:
 * only the exact value 'WEB' turns it on. Going back, leaving and an incomplete address lead to
 * the same runner path.
 */
import { Avatar, Group, Text } from '@mantine/core';
import { useEffect, useEffectEvent } from 'react';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RunnerFrame } from '../runner-frame.tsx';
import { runnerPath } from '../runner-paths.ts';
import { RunnerTestCaseDetail } from './runner-test-case-detail.tsx';

type Props = {
  projectId: string;
  readOnly?: boolean;
  milestoneId: string;
  runnerId: string;
  testCaseId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/** One test case of a runner on a page of its own. */
export function RunnerTestCasePage(props: Props) {
  const { projectId, readOnly = false, milestoneId, runnerId, testCaseId, navigate } = props;
  const toRunner = () => navigate(runnerPath(projectId, milestoneId, runnerId));
  const isIncomplete = !runnerId || !testCaseId;
  // As an effect event this calls the newest toRunner, which is made anew at each render, without
  // being a dependency. The effect therefore runs on mounting and when isIncomplete changes, not
  // at each render.
  const leave = useEffectEvent(toRunner);
  useEffect(() => {
    if (isIncomplete) leave();
  }, [isIncomplete]);

  return (
    <RunnerFrame
      projectId={projectId}
      milestoneId={milestoneId}
      runnerId={runnerId}
      onBack={toRunner}
      onLeave={toRunner}
      isPlace
      actions={({ runner }) => <RunnerTester runner={runner} />}
    >
      {({ plan }) => (
        <RunnerTestCaseDetail
          readOnly={readOnly}
          webExecutionEnabled={plan.platform === 'WEB'}
          projectId={projectId}
          navigate={navigate}
          testRunnerId={runnerId}
          testCaseId={testCaseId}
        />
      )}
    </RunnerFrame>
  );
}

/**
 * An empty name gives way to the email. Without a manager the text says so in italics.
 */
function RunnerTester({ runner: { manager } }: { runner: TestRunner }) {
  const { t } = useTranslation();
  return (
    <Group gap="xs">
      <Text size="xs" c="dimmed">
        {t('testRunners.manager')}
      </Text>
      <Avatar src={manager?.profileImageUrl} name={manager?.name || manager?.email} size={28} alt="" />
      <Text size="sm" fs={manager ? undefined : 'italic'}>
        {manager ? manager.name || manager.email : t('testRunners.noTester')}
      </Text>
    </Group>
  );
}
