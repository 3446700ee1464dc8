import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { desktopQueryKeys } from '../query-keys.ts';

/** For all that the exploration's page reads besides the state, the preview and the AI traces below. */
export const discoveryUiKey = (scope: DesktopScope, projectId: string) => [
  ...desktopQueryKeys.project(scope, projectId),
  'discovery-ui',
];

export const discoveryKeys = {
  state: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'discovery-worker',
  ],
  preview: (scope: DesktopScope, projectId: string, runId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'discovery-preview',
    runId,
  ],
  aiTraces: (scope: DesktopScope, projectId: string, runId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'discovery-ai-traces',
    runId,
  ],
};
