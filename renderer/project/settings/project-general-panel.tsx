import type { Project } from '../../core/data/projects/project-records.ts';
import { useUpdateProject } from '../../core/data/projects/projects.ts';
import { ExecutionTargetsSection } from './execution-targets-section.tsx';
import { ProjectDangerZone } from './project-danger-zone.tsx';
import { ProjectGeneralForm } from './project-general-form.tsx';

type Props = { project: Project; onDeleted: () => void };

export function ProjectGeneralPanel({ project, onDeleted }: Props) {
  const update = useUpdateProject();
  return (
    <>
      <ExecutionTargetsSection key={project.id} projectId={project.id} />
      <ProjectGeneralForm project={project} saving={update.isPending} onSave={update.mutateAsync} />
      <ProjectDangerZone project={project} isBusy={update.isPending} onDeleted={onDeleted} />
    </>
  );
}
