import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { isFinalFailure } from '../../transport/is-final-failure.ts';
import { editViews, invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { desktopQueryKeys } from '../query-keys.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { RefreshSettingChange, ScenarioRefreshState } from './refresh-records.ts';
import { consumeScenarioRefresh, getScenarioRefresh, updateScenarioRefresh } from './refresh-requests.ts';

export const scenarioRefreshKeys = {
  root: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'scenario-refresh',
  ],
  states: (scope: DesktopScope, projectId: string) => [
    ...scenarioRefreshKeys.root(scope, projectId),
    'state',
  ],
  state: (scope: DesktopScope, projectId: string, testCaseId = '') => [
    ...scenarioRefreshKeys.states(scope, projectId),
    testCaseId,
  ],
  /** Changes of the setting. */
  settings: (scope: DesktopScope, projectId: string) => [
    ...scenarioRefreshKeys.root(scope, projectId),
    'settings',
  ],
};

/** How scenarios are written anew: for one test case, or the whole project with its queue. */
export function useScenarioRefreshState(projectId: string, testCaseId: string | undefined, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    refetchOnWindowFocus: false,
    queryKey: scenarioRefreshKeys.state(scope, projectId, testCaseId),
    queryFn: ({ signal }) => getScenarioRefresh(projectId, testCaseId, signal),
    enabled: enabled && projectId !== '',
    refetchInterval: ({ state: { data, error } }) => {
      if (isFinalFailure(error)) return false;
      return error || data?.setting.enabled ? 5000 : false;
    },
  });
}

/** Changes the setting, and works through the queue. */
export function useScenarioRefreshMutations(projectId: string) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const root = scenarioRefreshKeys.root(scope, projectId);
  return {
    update: useMutation({
      mutationKey: scenarioRefreshKeys.settings(scope, projectId),
      mutationFn: (change: RefreshSettingChange) => updateScenarioRefresh(projectId, change),
      gcTime: 0,
      onSuccess: (setting) => {
        const states = scenarioRefreshKeys.states(scope, projectId);
        editViews<ScenarioRefreshState>(client, states, (state) => ({ ...state, setting }));
        void invalidate(client, root);
      },
    }),
    consume: useMutation({
      mutationKey: [...root, 'consume'],
      mutationFn: (signal: AbortSignal) => consumeScenarioRefresh(projectId, signal),
      gcTime: 0,
      onSuccess: ({ job }) => {
        const changed = job?.generationId && [
          testCaseKeys.code(projectId, job.testCaseId),
          automationQueryKeys.root(scope, projectId),
        ];
        return invalidate(client, root, ...(changed || []));
      },
    }),
  };
}
