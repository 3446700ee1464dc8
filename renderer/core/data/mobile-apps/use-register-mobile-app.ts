import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { refreshRefusedProject } from '../refresh-refused-project.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { isStaleVersion } from '../writes/is-stale-version.ts';
import { isSameValue } from '../writes/same-value.ts';
import type { MobileApp } from './mobile-app.ts';
import type { MobileAppRegistrationValues } from './mobile-app-registration.ts';
import { mobileAppsApi } from './mobile-apps-api.ts';
import { mobileAppsKey } from './use-mobile-apps.ts';

/** What can be changed of a registered app. */
type MobileAppFields = Pick<MobileAppRegistrationValues, 'name' | 'launchActivity'>;

/** Registers an app of a project, or changes one that was seen. */
export function useRegisterMobileApp(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const appsKey = mobileAppsKey(scope, projectId);
  return useMutation({
    mutationFn: (app: MobileAppRegistrationValues | SeenChange<MobileApp, MobileAppFields>) =>
      'seen' in app ? changeApp(client, app) : registerApp(projectId, app),
    onSuccess: (saved) => {
      client.setQueryData<MobileApp[]>(appsKey, (apps = []) => [
        saved,
        ...apps.filter(({ id }) => id !== saved.id),
      ]);
      void invalidate(client, appsKey);
    },
    onError: (error) => {
      // Somebody else's app, or change of it, is in the list then.
      if (isStaleVersion(error)) void invalidate(client, appsKey);
      return refreshRefusedProject(client, scope, projectId, error);
    },
  });
}

async function registerApp(projectId: string, registration: MobileAppRegistrationValues): Promise<MobileApp> {
  try {
    return await mobileAppsApi.registerApp({ ...registration, projectId });
  } catch (error) {
    if (!isStaleVersion(error)) throw error;
    // An earlier try may have been stored although its reply was lost.
    const known = (await mobileAppsApi.fetchApps(projectId)).find(
      ({ platform, appIdentifier }) =>
        platform === registration.platform && appIdentifier === registration.appIdentifier,
    );
    const { name, launchActivity } = registration;
    if (known && isSameValue(fieldsOf(known), { name, launchActivity })) return known;
    throw error;
  }
}

function changeApp(
  client: QueryClient,
  { seen, change }: SeenChange<MobileApp, MobileAppFields>,
): Promise<MobileApp> {
  const { id, projectId, platform, appIdentifier } = seen;
  return changeSeenRecord(client, {
    group: `mobile app ${id}`,
    recordId: id,
    seen: fieldsOf(seen),
    version: seen.updatedAt,
    change,
    read: async () => {
      const app = (await mobileAppsApi.fetchApps(projectId)).find((known) => known.id === id);
      if (!app) throw new Error('The app is gone');
      return app;
    },
    fieldsOf,
    versionOf: ({ updatedAt }) => updatedAt,
    send: (fields, expectedUpdatedAt, others) => {
      const { name, launchActivity } = { ...fieldsOf(seen), ...others, ...fields };
      const app = { projectId, platform, appIdentifier, name, launchActivity };
      return mobileAppsApi.registerApp({ ...app, ...(expectedUpdatedAt && { expectedUpdatedAt }) });
    },
  });
}

const fieldsOf = ({ name, launchActivity }: MobileApp): MobileAppFields => ({
  name,
  launchActivity: launchActivity ?? '',
});
