import { useMobileApps } from '../../core/data/mobile-apps/use-mobile-apps.ts';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';

/** A project's registered apps, with what this user may do to them. */
export function useProjectApps(scope: DesktopScope, projectId: string, isOnline: boolean) {
  const access = useManagedProject(scope, projectId, isOnline);
  const apps = useMobileApps(scope, projectId, isOnline && access.project.isSuccess);
  return { access, apps };
}

export type ProjectApps = ReturnType<typeof useProjectApps>;
