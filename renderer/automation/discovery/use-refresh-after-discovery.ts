import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { invalidate } from '../../core/data/cached-views.ts';
import { designKeys, projectTagsKey } from '../../core/data/designs/design-keys.ts';
import { projectKeys } from '../../core/data/projects/project-keys.ts';
import { desktopQueryKeys } from '../../core/data/query-keys.ts';
import { refreshAfterWrite } from '../../core/data/test-cases/hierarchy-writes.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { agentQueryKeys } from '../devices/device-query-keys.ts';

/** Refreshes the project's data after an exploration, so that every screen shows the new designs and test cases. */
export function useRefreshAfterDiscovery(projectId: string, state: DiscoveryState | undefined): void {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const finishedRunId = state?.phase === 'FINISHED' ? state.runId : null;
  useEffect(() => {
    if (!finishedRunId) return;
    refreshAfterWrite(client, projectId, designKeys.lists(projectId), projectTagsKey(projectId));
    void invalidate(
      client,
      desktopQueryKeys.project(scope, projectId),
      [...desktopQueryKeys.root(scope), 'projects'],
      // The exploration may have given the project the app's icon as its logo.
      projectKeys.all,
      agentQueryKeys.root(scope),
    );
  }, [client, scope, projectId, finishedRunId]);
}
