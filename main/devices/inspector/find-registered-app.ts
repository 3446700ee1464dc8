/*
 * Finds the one app that is to be inspected in the list the server gives for its project. The
 * reply passes a schema first, so whoever gets the app can count on a known platform and an
 * identifier that is not empty.
 */
import { z } from 'zod';
import type { InspectorCaptureRequest } from '../../../shared/contracts/devices/inspector.ts';
import { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';

const RegisteredApp = z.object({
  id: z.string(),
  projectId: z.string(),
  platform: DiscoveryPlatform,
  /** The Android package or the iOS bundle. */
  appIdentifier: z.string().min(1),
  launchActivity: z.string().max(200).nullish(),
  updatedAt: z.iso.datetime().optional(),
});
export type RegisteredApp = z.infer<typeof RegisteredApp>;

/** What the project's app list says of the app that is to be inspected. */
export async function findRegisteredApp(
  auth: Pick<DesktopAuth, 'requestApi'>,
  { projectId, appId }: InspectorCaptureRequest,
): Promise<RegisteredApp> {
  const { status, data } = await auth.requestApi({
    path: `/api/mobile-automation/apps?projectId=${encodeURIComponent(projectId)}`,
  });
  // A refused request and an app that is not listed end with the same code.
  if (status !== 200) throw new InspectorError('SESSION_REQUIRED');
  // One malformed entry rejects the whole list, even when it is not the app asked for.
  const apps = z.object({ data: z.array(RegisteredApp) }).parse(data).data;
  // The project is compared as well, so the match does not depend on the server having filtered by
  // it.
  const app = apps.find((known) => known.id === appId && known.projectId === projectId);
  if (!app) throw new InspectorError('SESSION_REQUIRED');
  return app;
}
