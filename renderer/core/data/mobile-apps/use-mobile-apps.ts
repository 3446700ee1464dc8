import { useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { mobileAppsApi } from './mobile-apps-api.ts';

export const mobileAppsKey = (scope: DesktopScope, projectId: string) => [
  ...desktopQueryKeys.project(scope, projectId),
  'mobile-apps',
];

/** The apps that a project's mobile tests run on. */
export function useMobileApps(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: mobileAppsKey(scope, projectId),
    queryFn: () => mobileAppsApi.fetchApps(projectId),
    enabled: enabled && projectId !== '',
  });
}
