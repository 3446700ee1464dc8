import type { DesktopScope } from '../transport/desktop-scope.ts';

/**
 * The keys of the query cache. Their shapes are a contract: a change refreshes every view whose key begins with
 * the given elements, so an element may be added at the end of a key but never moved.
 */

export const desktopQueryKeys = {
  root: (scope: DesktopScope) => ['desktop-workspace', scope.serverUrl, scope.userId],
  project: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.root(scope),
    'project',
    projectId,
  ],
  projectNavigation: (scope: DesktopScope) => [...desktopQueryKeys.root(scope), 'projects', 'navigation'],
  invitations: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'invitations',
  ],
  dashboard: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'dashboard',
  ],
};

export const currentUserKey = ['users', 'me'];

export const accountDeletionKey = ['account', 'deletion'];

export const publicHolidaysKey = (year: number) => ['public-holidays', 'KR', year];
