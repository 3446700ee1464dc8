import type { QueryClient, QueryKey } from '@tanstack/react-query';
import type { DesktopScope } from '../transport/desktop-scope.ts';
import { statusOf } from '../transport/request-failure.ts';
import { invalidate } from './cached-views.ts';
import { projectRightsKeys } from './projects/project-keys.ts';
import { desktopQueryKeys } from './query-keys.ts';

/**
 * Reads a project and the `others` again when the refusal of a write shows that the user's rights or these records
 * have changed meanwhile.
 */
export async function refreshRefusedProject(
  client: QueryClient,
  scope: DesktopScope,
  projectId: string,
  error: unknown,
  ...others: QueryKey[]
): Promise<void> {
  const status = statusOf(error);
  if (status === 401 || status === 403 || status === 409) {
    const keys = [desktopQueryKeys.project(scope, projectId), ...projectRightsKeys(projectId), ...others];
    await invalidate(client, ...keys);
  }
}
