import type { Project, ProjectMember, ProjectUpdateInput } from '../../core/data/projects/project-records.ts';
import { type useDeleteProject, useUpdateProject } from '../../core/data/projects/projects.ts';
import { ExecutionTargetsForm } from './execution-targets-form.tsx';
import { ProjectDangerZone } from './project-danger-zone.tsx';
import { ProjectGeneralForm } from './project-general-form.tsx';

type Props = {
  project: Project;
  members: ProjectMember[];
  isOwner: boolean;
  isAdministrator: boolean;
  deletion: ReturnType<typeof useDeleteProject>;
  onChanged: () => void;
  onDeleted: () => void;
};

export function ProjectGeneralPanel({
  project,
  members,
  isOwner,
  isAdministrator,
  deletion,
  onChanged,
  onDeleted,
}: Props) {
  const update = useUpdateProject(project.id);
  const save = async (change: ProjectUpdateInput) => {
    await update.mutateAsync(change);
    onChanged();
  };
  return (
    <>
      <ExecutionTargetsForm
        key={project.id}
        project={project}
        disabled={!isAdministrator}
        saving={update.isPending}
        onSave={save}
      />
      <ProjectGeneralForm project={project} saving={update.isPending} onSave={save} />
      <ProjectDangerZone
        project={project}
        members={members}
        isOwner={isOwner}
        isBusy={update.isPending}
        deletion={deletion}
        onTransferred={onChanged}
        onDeleted={onDeleted}
      />
    </>
  );
}
