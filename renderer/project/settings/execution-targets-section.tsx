import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useUpdateProject } from '../../core/data/projects/projects.ts';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import { ExecutionTargetsForm } from './execution-targets-form.tsx';

type Props = { projectId: string; enabled: boolean };

export function ExecutionTargetsSection({ projectId, enabled }: Props) {
  const { project, readState, canManage } = useManagedProject(projectId, enabled);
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
