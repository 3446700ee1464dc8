import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { desktopQueryKeys } from '../query-keys.ts';

/** Everything about a project's automated mobile tests lies below one root, so that one change can refresh it all. */
export const automationQueryKeys = {
  root: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'automation',
  ],
};
