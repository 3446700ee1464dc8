import { ComingScreen } from '../coming-screen.tsx';
import { lazyScreen } from '../lazy-screen.tsx';
import { useWorkspace } from '../place/use-workspace.ts';
import type { PanelProps } from './panel-props.ts';

const WorkspacePage = lazyScreen(
  async () => (await import('../../../designs/workspace/workspace-page.tsx')).WorkspacePage,
);

export function DesignsPanel({ project, route }: PanelProps) {
  const { state, moves, access, navigateInWorkspace } = useWorkspace();
  if (route?.createDesign || route?.designId) return <ComingScreen screen="designs" />;
  const { workspaceTags, workspaceCaseId } = state.view;
  return (
    <WorkspacePage
      projectId={project.id}
      readOnly={!access.canWrite}
      runDisabled={!access.canWrite}
      onCreateDesign={() => navigateInWorkspace(`/projects/${project.id}/workspace/new`)}
      navigate={navigateInWorkspace}
      tagNames={workspaceTags}
      setTagNames={(names) => moves.select({ workspaceTags: names })}
      testCaseId={workspaceCaseId}
      setTestCaseId={(id) => moves.select({ workspaceCaseId: id })}
    />
  );
}
