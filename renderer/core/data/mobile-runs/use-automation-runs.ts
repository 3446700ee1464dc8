import { type QueryKey, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS, type DesktopScope } from '../../transport/desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from './automation-query-keys.ts';
import { mobileAutomationApi as api } from './mobile-automation-api.ts';

/** The scenarios that were saved for a test case. */
export function useScenarioVersions(projectId: string, testCaseId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return usePolled(
    [...automationQueryKeys.root(scope, projectId), 'versions', testCaseId],
    () => api.versions(projectId, testCaseId),
    5000,
    enabled && projectId !== '' && testCaseId !== '',
  );
}

/** A computer's devices as the service knows them. */
export function useAgentDevices(projectId: string, agentId: string, enabled: boolean, everyMs = 5000) {
  const scope = useDesktopScope();
  return usePolled(
    [...automationQueryKeys.root(scope, projectId), 'devices', agentId],
    () => api.devices(projectId, agentId),
    everyMs,
    enabled && projectId !== '' && agentId !== '',
  );
}

const runKey = (scope: DesktopScope, projectId: string, runId: string) => [
  ...automationQueryKeys.root(scope, projectId),
  'run',
  runId,
];

export function useMobileRun(projectId: string, runId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return usePolled(
    runKey(scope, projectId, runId),
    () => readRun(projectId, runId),
    2000,
    enabled && projectId !== '' && runId !== '',
  );
}

/** One run as it was at most a minute ago, for lists that name it. */
export function useRunDetails(projectId: string, runId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: runKey(scope, projectId, runId),
    queryFn: () => readRun(projectId, runId),
    enabled,
    staleTime: 60_000,
  });
}

/** What can be run on this computer's devices, and how the runs of a project go. */
export function useAutomationRuns(
  projectId: string,
  testCaseId: string,
  agentId: string,
  runId: string,
  enabled: boolean,
) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const root = automationQueryKeys.root(scope, projectId);
  const refresh = () => invalidate(client, root);
  // A slow reading must not hold back the worker that a new run waits for.
  const onSettled = () => void refresh();

  return {
    versions: useScenarioVersions(projectId, testCaseId, enabled),
    devices: useAgentDevices(projectId, agentId, enabled),
    runs: usePolled([...root, 'runs'], () => api.runs(projectId), 2000, enabled && projectId !== ''),
    run: useMobileRun(projectId, runId, enabled),
    queue: useMutation({ mutationFn: api.queue, onSettled }),
    retryRun: useMutation({ mutationFn: api.retryRun, onSettled }),
    cancel: useMutation({ mutationFn: api.cancel, onSettled }),
    refresh,
  };
}

/** Also reads while the window is in the background, as the user may be looking at the phone alone. */
function usePolled<Data>(
  queryKey: QueryKey,
  queryFn: () => Promise<Data>,
  refetchInterval: number,
  enabled: boolean,
) {
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey,
    queryFn,
    enabled,
    refetchInterval,
    refetchIntervalInBackground: true,
  });
}

async function readRun(projectId: string, runId: string) {
  const run = await api.run(runId);
  if (run.projectId !== projectId) throw new Error('Run project mismatch');
  return run;
}
