/*
 * Holds the read queries of the desktop screens: test cases, runners, milestones, plans, records
 * and their steps. Each hook takes the scope from `useDesktopScope`, builds a key below the
 * project's key, and hands `useDesktopQuery` the matching service call with the ids it depends on.
 * Whatever changes the answer has to appear in both the key and the call; a value missing from the
 * key would let two different requests share one cached result. The hooks only read, and leave it
 * to the caller's `enabled` flag when to start.
 */
import { type QueryKey, useQuery } from '@tanstack/react-query';
import { useDesktopScope } from '../session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../transport/desktop-scope.ts';
import type { ApiEnvelope } from '../transport/require-data.ts';
import { desktopApiService as service } from './api-service.ts';
import { desktopQueryKeys } from './query-keys.ts';

/**
 * Left out of the query keys because it is the same for every paged query here. If it ever varied,
 * it would have to join the keys.
 */
const pageSize = 20;

/** Runs only when the screen wants it and every id that the request names is known. */
function useDesktopQuery<Data>(
  queryKey: QueryKey,
  request: (signal: AbortSignal) => Promise<ApiEnvelope<Data>>,
  enabled: boolean,
  ...ids: string[]
) {
  // The defaults are spread first, so the key, the function and `enabled` given here win over
  // them. An empty id counts as unknown: with the ids 'p1' and '' `every(Boolean)` is false and no
  // request is sent, even if the caller passes true.
  return useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey,
    // Unwraps the envelope, so screens and the cache hold the bare data.
    queryFn: async ({ signal }) => (await request(signal)).data,
    enabled: enabled && ids.every(Boolean),
  });
}

/**
 * The null in the key stands at the same place as the null argument of the call.
 * `excludeTestRunnerId` is part of the key but not among the ids to check, because the list can be
 * read without it.
 */
export function useDesktopTestCases(
  projectId: string,
  page: number,
  search: string,
  enabled: boolean,
  excludeTestRunnerId?: string,
) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'testcases', page, search, null, excludeTestRunnerId],
    () => service.fetchTestCases(projectId, page, pageSize, search, null, excludeTestRunnerId),
    enabled,
    projectId,
  );
}

/**
 * The one query here that passes the abort signal on to its request; the others ignore it, so
 * cancelling them does not stop a call that is under way.
 */
export function useDesktopEditorSnapshot(projectId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'snapshot'],
    (signal) => service.fetchTestCaseEditorSnapshot(projectId, signal),
    enabled,
    projectId,
  );
}

/**
 * The service takes the record's id before the project's, the reverse of this hook's parameters.
 * Both are strings, so the type checker would not notice a swap.
 */
export function useDesktopTestCase(projectId: string, testCaseId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'testcase', testCaseId],
    () => service.fetchTestCase(testCaseId, projectId),
    enabled,
    projectId,
    testCaseId,
  );
}

/**
 * Needs a milestone as well as a project: an empty `milestoneId` keeps the query idle instead of
 * listing the runners of all milestones.
 */
export function useDesktopRunners(projectId: string, page: number, enabled: boolean, milestoneId: string) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'runners', milestoneId, page],
    () => service.fetchTestRunners({ projectId, milestoneId, page, size: pageSize }),
    enabled,
    projectId,
    milestoneId,
  );
}

/**
 * `openOnly` is in the key, so the open milestones and the unfiltered list are cached apart. When
 * it is false, an empty filter is sent.
 */
export function useDesktopMilestones(projectId: string, page: number, enabled: boolean, openOnly = true) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'milestones', openOnly, page],
    () => service.fetchMilestones(projectId, page, pageSize, openOnly ? { group: 'open' } : {}),
    enabled,
    projectId,
  );
}

/**
 * Here the service expects the milestone before the project, while the key names the project
 * first.
 */
export function useDesktopTestPlans(projectId: string, milestoneId: string, page: number, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'plans', milestoneId, page],
    () => service.fetchTestPlans(milestoneId, projectId, page, pageSize),
    enabled,
    projectId,
    milestoneId,
  );
}

/**
 * The key says 'plan' where the list says 'plans', which keeps a single plan apart from the pages
 * of the list.
 */
export function useDesktopTestPlan(projectId: string, planId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'plan', planId],
    () => service.fetchTestPlanById(planId, projectId),
    enabled,
    projectId,
    planId,
  );
}

/**
 * Reads one runner under 'runner', separate from the pages under 'runners', so invalidating the
 * key of one does not reach the other.
 */
export function useDesktopRunner(projectId: string, runnerId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'runner', runnerId],
    () => service.fetchTestRunnerById(runnerId, projectId),
    enabled,
    projectId,
    runnerId,
  );
}

/**
 * The parameter `runnerId` is sent as `testRunnerId`. Each page has its own cache entry.
 */
export function useDesktopRunnerRecords(projectId: string, runnerId: string, page: number, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'records', runnerId, page],
    () => service.fetchMilestoneTestcaseRecords({ projectId, testRunnerId: runnerId, page, size: pageSize }),
    enabled,
    projectId,
    runnerId,
  );
}

/**
 * Not paged: the steps of one record are cached as a whole under its id.
 */
export function useDesktopRecordSteps(projectId: string, recordId: string, enabled: boolean) {
  const scope = useDesktopScope();
  return useDesktopQuery(
    [...desktopQueryKeys.project(scope, projectId), 'record-steps', recordId],
    () => service.fetchMilestoneTestcaseStepResults(recordId, projectId),
    enabled,
    projectId,
    recordId,
  );
}
