/*
 * Loads a project for the targets form and hands it the function that stores changes.
 */
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useUpdateProject } from '../../core/data/projects/projects.ts';
import { ExecutionTargetsForm } from './execution-targets-form.tsx';

type Props = { projectId: string };

export function ExecutionTargetsSection({ projectId }: Props) {
  const { project, readState, canConfigure } = useProjectPermission(projectId);
  const update = useUpdateProject();
  // The form needs a whole project, so the read state is shown until there is one.
  if (!project.data) return <WorkspaceStateView {...readState} />;
  // Without the right to configure, the form still shows the targets but is disabled.
  return (
    <ExecutionTargetsForm
      project={project.data}
      disabled={!canConfigure}
      saving={update.isPending}
      onSave={update.mutateAsync}
    />
  );
}
