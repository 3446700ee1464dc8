import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { refreshRefusedProject } from '../refresh-refused-project.ts';
import type { MobileApp } from './mobile-app.ts';
import { type MobileAppRegistration, mobileAppsApi } from './mobile-apps-api.ts';
import { mobileAppsKey } from './use-mobile-apps.ts';

/** Registers an app of a project, or changes one. */
export function useRegisterMobileApp(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const appsKey = mobileAppsKey(scope, projectId);
  return useMutation({
    mutationFn: (registration: Omit<MobileAppRegistration, 'projectId'>) =>
      mobileAppsApi.registerApp({ ...registration, projectId }),
    onSuccess: (saved) => {
      client.setQueryData<MobileApp[]>(appsKey, (apps = []) => [
        saved,
        ...apps.filter(({ id }) => id !== saved.id),
      ]);
      void invalidate(client, appsKey);
    },
    onError: (error) => refreshRefusedProject(client, scope, projectId, error),
  });
}
