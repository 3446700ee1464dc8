import { z } from 'zod';
import { desktopApiClient } from '../../transport/api-client.ts';
import type { SendRequest } from '../../transport/api-request.ts';
import { serviceCalls } from '../service-calls.ts';
import type { MobileApp } from './mobile-app.ts';

const app = z.looseObject({
  id: z.string(),
  name: z.string(),
  platform: z.string(),
  appIdentifier: z.string(),
});

export type MobileAppRegistration = Pick<MobileApp, 'projectId' | 'name' | 'platform' | 'appIdentifier'> & {
  launchActivity: string;
  expectedUpdatedAt?: string;
};

export function createMobileAppsApi(client: SendRequest) {
  const { get, post } = serviceCalls(client);
  const path = '/mobile-automation/apps';
  return {
    fetchApps: async (projectId: string) =>
      (await get<MobileApp[]>(path, { projectId }, { shape: z.array(app) })).data,
    /** Registers an app, or changes the one whose version is named. */
    registerApp: async (body: MobileAppRegistration) =>
      (await post<MobileApp>(path, body, { shape: app })).data,
  };
}

export const mobileAppsApi = createMobileAppsApi(desktopApiClient);
