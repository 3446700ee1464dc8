import { ExecutionTargetsSection } from '../../project/settings/execution-targets-section.tsx';
import { ProjectDeleteSettings } from '../../project/settings/project-delete-settings.tsx';
import { ProjectLogoSettings } from '../../project/settings/project-logo-settings.tsx';
import { AppearanceSettings } from './appearance-settings.tsx';
import type { DesktopSettingsProps } from './desktop-settings-props.ts';

export function GeneralSettings({
  projectId,
  userSession: { userId },
  serverUrl,
  isOnline,
  onProjectDeleted,
}: DesktopSettingsProps) {
  if (!projectId) return <AppearanceSettings />;
  const project = { scope: { serverUrl, userId }, projectId, enabled: isOnline };
  // Nothing that was typed or chosen for one project may be saved to another.
  const key = `${serverUrl} ${userId} ${projectId}`;
  return (
    <>
      <ProjectLogoSettings key={`logo ${key}`} {...project} />
      <ExecutionTargetsSection key={`targets ${key}`} {...project} />
      <AppearanceSettings />
      <ProjectDeleteSettings key={`deletion ${key}`} {...project} onDeleted={onProjectDeleted} />
    </>
  );
}
