import { WorkspaceStateView } from '../../core/controls/workspace-state-view.tsx';
import type { DesktopScope } from '../../core/data/desktop-scope.ts';
import { useUpdateProject } from '../../core/data/projects/projects.ts';
import { useManagedProject } from '../use-managed-project.ts';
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
