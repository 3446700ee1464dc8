import { ExecutionTargetsSection } from '../../project/settings/execution-targets-section.tsx';
import { ProjectDeleteSettings } from '../../project/settings/project-delete-settings.tsx';
import { ProjectLogoSettings } from '../../project/settings/project-logo-settings.tsx';
import { AppearanceSettings } from './appearance-settings.tsx';

type Props = { projectId: string; onProjectDeleted: (projectId: string) => void };

export function GeneralSettings({ projectId, onProjectDeleted }: Props) {
  if (!projectId) return <AppearanceSettings />;
  // Nothing that was typed or chosen for one project may be saved to another.
  return (
    <>
      <ProjectLogoSettings key={`logo ${projectId}`} projectId={projectId} />
      <ExecutionTargetsSection key={`targets ${projectId}`} projectId={projectId} />
      <AppearanceSettings />
      <ProjectDeleteSettings
        key={`deletion ${projectId}`}
        projectId={projectId}
        onDeleted={onProjectDeleted}
      />
    </>
  );
}
