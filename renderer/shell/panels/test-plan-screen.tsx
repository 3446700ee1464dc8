import { type ComponentProps, useState } from 'react';
import { RunnerResultsDrawer } from '../../milestones/results/runner-results-drawer.tsx';
import { TestPlanDetailPage } from '../../milestones/runners/test-plan-detail-page.tsx';
import { useShell } from '../place/use-shell.ts';

type Props = Omit<ComponentProps<typeof TestPlanDetailPage>, 'onShowResults' | 'onRunRunner'>;

/** A plan's page, whose runners show their results in a drawer. */
export function TestPlanScreen(props: Props) {
  const { isOnline, access, runs } = useShell();
  const [runnerId, setRunnerId] = useState('');
  const [opened, setOpened] = useState(false);
  return (
    <>
      <TestPlanDetailPage
        {...props}
        onRunRunner={(runner, platform) =>
          runs.chooseRunner({ projectId: props.projectId, runner, platform })
        }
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
    </>
  );
}
