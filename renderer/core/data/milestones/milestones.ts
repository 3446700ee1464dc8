/*
 * Reads and creates milestones and offers the queries and hooks through which screens use them.
 * The fetch functions return the raw reply; the queries take its `data` through `requireData` and
 * cache it under `milestoneKeys`. Queries wait until the ids they need are there. Creating
 * refreshes what is cached for the project, while changes are made elsewhere with
 * `fetchMilestone`, `fetchMilestoneHistory` and `updateMilestone`.
 */
import {
  keepPreviousData,
  queryOptions,
  useInfiniteQuery,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { readPage } from '../../transport/report-to-query.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import type { Paged } from '../paged.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import { milestoneKeys } from './milestone-keys.ts';
import type {
  Milestone,
  MilestoneContent,
  MilestoneCreateInput,
  MilestoneStatus,
  RecordStatus,
} from './milestone-records.ts';

/**
 * A new status without a key here fails to compile, and `as const` keeps the exact texts as types.
 */
export const MILESTONE_STATUS_KEYS = {
  PENDING: 'status.pending',
  TESTING: 'status.testing',
  DONE: 'status.done',
  DROP: 'status.drop',
} as const satisfies Record<MilestoneStatus, string>;

/** Those that "open only" leaves out. */
export const isFinished = (status: MilestoneStatus) => status === 'DONE' || status === 'DROP';

type MilestoneFilters = { group?: 'open'; startDate?: string; endDate?: string };

/** Test records of a milestone, in all and by result; a missing number means none. */
export type MilestoneStats = { statuses: Partial<Record<RecordStatus | 'total', number>> };

/**
 * One change of status. `reason` is also how a change whose reply was lost is recognised: the
 * history is searched for the reason that was to be sent.
 */
export type MilestoneHistoryEntry = {
  id: string;
  createdAt: string;
  actor: { name: string } | null;
  fromStatus: MilestoneStatus;
  toStatus: MilestoneStatus;
  reason: string | null;
};

/**
 * Fields that are left out are not part of the change, whereas a null date is one: it leaves the
 * date open.
 */
export type MilestoneUpdatePayload = Partial<MilestoneContent> & {
  /** Comes with every change of status, so that one made on an outdated status is refused. */
  expectedStatus?: MilestoneStatus;
  /**
   * Sent only together with a status; a change of other fields alone goes without it.
   */
  statusReason?: string;
};

export const fetchMilestone = (id: string, projectId: string) =>
  api.get<Milestone>(`/milestones/${id}`, { projectId }, { shape: shapes.titled });

export const fetchMilestoneStats = (id: string, projectId: string) =>
  api.get<MilestoneStats>(`/milestones/${id}/stats`, { projectId });

/**
 * Without a page this gives the first 20 entries, and these are all that a change of status looks
 * through for its reason.
 */
export const fetchMilestoneHistory = (id: string, projectId: string, page = 1) =>
  api.get<Paged<MilestoneHistoryEntry>>(`/milestones/${id}/history`, { projectId, page, size: 20 });

export const fetchTestCaseMilestones = (testCaseId: string, projectId: string, page = 1, size = 20) =>
  api.get<Paged<Milestone>>(
    `/testcases/${testCaseId}/milestones`,
    { projectId, page, size },
    { shape: shapes.titledPage },
  );

export const createMilestone = (body: MilestoneCreateInput) => api.post<Milestone>('/milestones', body);

/**
 * The project goes into the query, not into the body, which holds nothing but the change.
 */
export const updateMilestone = (id: string, projectId: string, body: MilestoneUpdatePayload) =>
  api.patch<Milestone>(`/milestones/${id}`, body, { projectId });

/** One page of milestones. The dates of the filters never reach the service; they only distinguish cache entries. */
export const milestonePageQuery = (projectId: string, page = 1, size = 20, filters?: MilestoneFilters) =>
  queryOptions({
    queryKey: milestoneKeys.list(projectId, page, size, filters),
    queryFn: async () => {
      // Takes the two dates out by name, so another field added to the filters would be sent. For
      // example, `{ group: 'open', startDate: '2026-01-01' }` sends only `{ group: 'open' }`, and
      // missing filters send nothing extra.
      const { startDate: _startDate, endDate: _endDate, ...sent } = filters ?? {};
      return requireData((await apiService.fetchMilestones(projectId, page, size, sent)).data);
    },
    enabled: projectId !== '',
  });

export const useMilestones = (...list: Parameters<typeof milestonePageQuery>) =>
  useQuery(milestonePageQuery(...list));

/** Every milestone of the project, whatever its status. */
export const allMilestonesQuery = (projectId: string) =>
  queryOptions({
    queryKey: milestoneKeys.complete(projectId),
    // Reads page after page and gives the list only when it is complete: if one page fails, the
    // whole query fails and no partial list is cached.
    queryFn: async () => {
      const fetchPage = async (page: number) =>
        requireData((await apiService.fetchMilestones(projectId, page, 100)).data);
      const first = await fetchPage(1);
      const milestones = [...first.data];
      // The number of pages is taken from the first reply. With 250 milestones it is 3, so pages 2
      // and 3 follow; with one page or none the loop does not run.
      for (let page = 2; page <= first.pagination.totalPages; page += 1) {
        milestones.push(...(await fetchPage(page)).data);
      }
      return milestones;
    },
    enabled: projectId !== '',
  });

export function useInfiniteMilestones(projectId: string, openOnly: boolean) {
  return useInfiniteQuery({
    queryKey: milestoneKeys.infinite(projectId, openOnly),
    // The context brings the number of the page and goes to `readPage` as well.
    queryFn: (context) =>
      readPage(context, async () => {
        // Must agree with `openOnly` in the key, or both lists would share one entry.
        const filter = openOnly ? { group: 'open' } : {};
        return requireData((await apiService.fetchMilestones(projectId, context.pageParam, 20, filter)).data);
      }),
    initialPageParam: 1,
    // Undefined tells the query that there is no further page. The number comes from the last
    // reply: after page 2 with `hasNext`, page 3 is asked for.
    getNextPageParam: ({ pagination }) => (pagination.hasNext ? pagination.page + 1 : undefined),
    enabled: projectId !== '',
  });
}

export function useMilestone(id: string, projectId: string) {
  return useQuery({
    queryKey: milestoneKeys.detail(id, projectId),
    queryFn: async () => requireData((await fetchMilestone(id, projectId)).data),
    enabled: Boolean(id && projectId),
  });
}

/**
 * Options apart from the hook, so that the same key and reading can be used outside a component.
 */
export const milestoneStatsQuery = (id: string, projectId: string) =>
  queryOptions({
    queryKey: milestoneKeys.stats(id, projectId),
    queryFn: async () => requireData((await fetchMilestoneStats(id, projectId)).data),
    enabled: Boolean(id && projectId),
  });

export const useMilestoneStats = (id: string, projectId: string) =>
  useQuery(milestoneStatsQuery(id, projectId));

/** One page of the history; it stays in sight until the next one has arrived. */
export function useMilestoneHistory(id: string, projectId: string, page = 1) {
  return useQuery({
    queryKey: milestoneKeys.history(id, projectId, page),
    placeholderData: keepPreviousData,
    queryFn: async () => requireData((await fetchMilestoneHistory(id, projectId, page)).data),
    enabled: Boolean(id && projectId),
  });
}

/**
 * Cached under the keys of test cases, since the list belongs to a test case and not to a
 * milestone.
 */
export function useTestCaseMilestones(testCaseId: string, projectId: string, page = 1, size = 20) {
  return useQuery({
    queryKey: testCaseKeys.milestones(testCaseId, projectId, page, size),
    queryFn: async () => requireData((await fetchTestCaseMilestones(testCaseId, projectId, page, size)).data),
    enabled: Boolean(testCaseId && projectId),
  });
}

export function useCreateMilestone() {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (input: MilestoneCreateInput) => requireData((await createMilestone(input)).data),
    // The project's key covers its pages, the complete and infinite lists and the statistics.
    // Returning the promise keeps the mutation pending until the refresh has settled.
    onSuccess: (_milestone, { projectId }) => invalidate(client, milestoneKeys.project(projectId)),
    onError: showApiErrorModal,
  });
}
