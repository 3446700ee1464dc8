import { type ComponentProps, useState } from 'react';
import { RunnerResultsDrawer } from '../../../milestones/results/runner-results-drawer.tsx';
import { TestPlanDetailPage } from '../../../milestones/runners/test-plan-detail-page.tsx';
import { useWorkspace } from '../place/use-workspace.ts';

type Props = Omit<ComponentProps<typeof TestPlanDetailPage>, 'onShowResults'>;

/** A plan's page, whose runners show their results in a drawer. */
export function TestPlanScreen(props: Props) {
  const { scope, isOnline, access } = useWorkspace();
  const [runnerId, setRunnerId] = useState('');
  const [opened, setOpened] = useState(false);
  return (
    <>
      <TestPlanDetailPage
        {...props}
        onShowResults={({ id }) => {
          setRunnerId(id);
          setOpened(true);
        }}
      />
      <RunnerResultsDrawer
        scope={scope}
        projectId={props.projectId}
        runnerId={runnerId}
        enabled={isOnline}
        canWrite={access.canWrite}
        opened={opened}
        onClose={() => setOpened(false)}
      />
    </>
  );
}
