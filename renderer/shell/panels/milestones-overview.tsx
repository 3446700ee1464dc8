import { ItemCreation } from '../../milestones/creation/item-creation.tsx';
import { MilestonesPage } from '../../milestones/overview/milestones-page.tsx';
import { useShell } from '../place/use-shell.ts';

type Props = { projectId: string; navigate: (path: string) => void };

/**
 * The page and the buttons in its head, loaded together: buttons that come later would push the list away under the
 * pointer.
 */
export function MilestonesOverview({ projectId, navigate }: Props) {
  const { state, moves, access } = useShell();
  return (
    <MilestonesPage
      projectId={projectId}
      navigate={navigate}
      tab={state.view.milestoneGroup}
      setQuery={({ page, tab }) => moves.select({ milestonePage: page, milestoneGroup: tab })}
      readOnly={!access.canManage}
    >
      <ItemCreation projectId={projectId} canWrite={access.canWrite} navigate={navigate} />
    </MilestonesPage>
  );
}
