import type { QueryClient } from '@tanstack/react-query';
import { isAxiosError } from 'axios';
import type { DesktopScope } from '../transport/desktop-scope.ts';
import { invalidate } from './cached-views.ts';
import { projectRightsKeys } from './projects/project-keys.ts';
import { desktopQueryKeys } from './query-keys.ts';

/** Reads a project again when a refused write shows that the user's rights or its records have changed under the screen. */
export async function refreshRefusedProject(
  client: QueryClient,
  scope: DesktopScope,
  projectId: string,
  error: unknown,
): Promise<void> {
  const status = isAxiosError(error) ? error.response?.status : undefined;
  if (status === 401 || status === 403 || status === 409) {
    await invalidate(client, desktopQueryKeys.project(scope, projectId), ...projectRightsKeys(projectId));
  }
}
