/*
 * Adds to a test plan's page what its runners need: a drawer with results and a way to start a
 * run. A web runner opens a dialog here, while runners of other platforms are handed to the
 * shell's `runs.chooseRunner`.
 */
import { type ComponentProps, useState } from 'react';
import { WebRunnerDialog } from '../../automation/runner-batch/web-runner-dialog.tsx';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { RunnerResultsDrawer } from '../../milestones/results/runner-results-drawer.tsx';
import { runnerPath } from '../../milestones/runner-paths.ts';
import { TestPlanDetailPage } from '../../milestones/runners/test-plan-detail-page.tsx';
import { useShell } from '../place/use-shell.ts';

/**
 * Both callbacks are supplied by this component, so a caller cannot pass them.
 */
type Props = Omit<ComponentProps<typeof TestPlanDetailPage>, 'onShowResults' | 'onRunRunner'>;

/** A plan's page, whose runners show their results in a drawer. */
export function TestPlanScreen(props: Props) {
  const { isOnline, access, runs } = useShell();
  const [runnerId, setRunnerId] = useState('');
  // Kept apart from the runner's id, so closing the drawer leaves the id in place and its content
  // does not switch to another runner while it closes.
  const [opened, setOpened] = useState(false);
  // Doubles as the dialog's open state: the dialog is mounted while a runner is set, and closing
  // it goes back to undefined.
  const [webRunner, setWebRunner] = useState<TestRunner>();
  return (
    <>
      <TestPlanDetailPage
        {...props}
        onRunRunner={(runner, platform) => {
          if (platform === 'WEB') setWebRunner(runner);
          else runs.chooseRunner({ projectId: props.projectId, runner, platform });
        }}
        onShowResults={({ id }) => {
          setRunnerId(id);
          setOpened(true);
        }}
      />
      <RunnerResultsDrawer
        projectId={props.projectId}
        runnerId={runnerId}
        enabled={isOnline}
        canWrite={access.canWrite}
        navigate={props.navigate}
        opened={opened}
        onClose={() => setOpened(false)}
      />
      {webRunner && (
        <WebRunnerDialog
          runner={webRunner}
          onOpenRunner={() => props.navigate(runnerPath(props.projectId, props.milestoneId, webRunner.id))}
          onClose={() => setWebRunner(undefined)}
        />
      )}
    </>
  );
}
