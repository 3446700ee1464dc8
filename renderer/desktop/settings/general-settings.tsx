import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { ExecutionTargetsSection } from '../../project/settings/execution-targets-section.tsx';
import { ProjectDeleteSettings } from '../../project/settings/project-delete-settings.tsx';
import { ProjectLogoSettings } from '../../project/settings/project-logo-settings.tsx';
import { AppearanceSettings } from './appearance-settings.tsx';

type Props = { projectId: string; onProjectDeleted: (projectId: string) => void };

export function GeneralSettings({ projectId, onProjectDeleted }: Props) {
  const isOnline = useOnlineStatus();
  if (!projectId) return <AppearanceSettings />;
  const project = { projectId, enabled: isOnline };
  // Nothing that was typed or chosen for one project may be saved to another.
  return (
    <>
      <ProjectLogoSettings key={`logo ${projectId}`} {...project} />
      <ExecutionTargetsSection key={`targets ${projectId}`} {...project} />
      <AppearanceSettings />
      <ProjectDeleteSettings key={`deletion ${projectId}`} {...project} onDeleted={onProjectDeleted} />
    </>
  );
}
