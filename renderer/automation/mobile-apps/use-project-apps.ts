import { useMobileApps } from '../../core/data/mobile-apps/use-mobile-apps.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';

/** A project's registered apps, with what this user may do to them. */
export function useProjectApps(projectId: string) {
  const isOnline = useOnlineStatus();
  const access = useProjectPermission(projectId);
  const apps = useMobileApps(projectId, isOnline && access.project.isSuccess);
  return { access, apps };
}

export type ProjectApps = ReturnType<typeof useProjectApps>;
