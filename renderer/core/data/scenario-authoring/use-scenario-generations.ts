import { useIsMutating, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useDesktopScope } from '../../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../transport/desktop-scope.ts';
import { invalidate } from '../cached-views.ts';
import { automationQueryKeys } from '../mobile-runs/automation-query-keys.ts';
import { acceptCandidate } from './accept-candidate.ts';
import type { AcceptRequest, ScenarioGeneration } from './generation-records.ts';
import {
  createScenarioGeneration,
  getScenarioGeneration,
  listScenarioGenerations,
} from './generation-requests.ts';
import { hasActiveRun } from './scenario-run-history.ts';

/** What scenarios of a test case can be written from, and one that has been written. */
export function useScenarioGenerations(
  projectId: string,
  testCaseId: string,
  generationId: string,
  enabled: boolean,
) {
  const scope = useDesktopScope();
  const client = useQueryClient();
  const root = automationQueryKeys.root(scope, projectId);
  const writingKey = [...root, 'generate', testCaseId];
  // Also after a failure, as perhaps only the reply was lost.
  const onSettled = () => invalidate(client, root);

  return {
    setup: useQuery({
      ...DESKTOP_QUERY_DEFAULTS,
      queryKey: [...root, 'generations', testCaseId],
      queryFn: ({ signal }) => listScenarioGenerations(projectId, testCaseId, signal),
      enabled: enabled && projectId !== '' && testCaseId !== '',
    }),
    candidate: useQuery({
      ...DESKTOP_QUERY_DEFAULTS,
      queryKey: [...root, 'generation', generationId],
      queryFn: ({ signal }) => getScenarioGeneration(projectId, generationId, signal),
      enabled: enabled && generationId !== '',
      refetchInterval: ({ state }) => (state.data && awaitsNews(state.data) ? 2000 : false),
    }),
    generate: useMutation({
      mutationKey: writingKey,
      mutationFn: createScenarioGeneration,
      gcTime: 0,
      onSettled,
    }),
    /** Also true for a request that was sent before the screen was left and opened again. */
    isGenerating: useIsMutating({ mutationKey: writingKey }) > 0,
    accept: useMutation({
      mutationFn: (request: AcceptRequest) => acceptCandidate(testCaseId, request),
      onSettled,
    }),
  };
}

const awaitsNews = ({ status, executionHistory }: ScenarioGeneration) =>
  status === 'QUEUED' || status === 'GENERATING' || hasActiveRun(executionHistory);
