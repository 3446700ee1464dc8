import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useUpdateProject } from '../../core/data/projects/projects.ts';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';
import { ExecutionTargetsForm } from './execution-targets-form.tsx';

type Props = { scope: DesktopScope; projectId: string; enabled: boolean };

export function ExecutionTargetsSection({ scope, projectId, enabled }: Props) {
  const { project, readState, canManage } = useManagedProject(scope, projectId, enabled);
  const update = useUpdateProject(projectId);
  if (!project.data) return <WorkspaceStateView {...readState} />;
  return (
    <ExecutionTargetsForm
      key={projectId}
      project={project.data}
      disabled={!canManage}
      saving={update.isPending}
      onSave={update.mutateAsync}
    />
  );
}
