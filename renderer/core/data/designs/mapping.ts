import { type QueryClient, type QueryKey, useQuery } from '@tanstack/react-query';
import { refusalOf } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { editViews, invalidate } from '../cached-views.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type { TestCase, TestCaseSection } from '../test-cases/test-case-records.ts';
import type { MappingVersion, WorkspaceRevision } from '../version-tokens.ts';
import { wholeProjectQuery, wholeProjectRequest } from '../whole-project.ts';
import { recallShown, rememberShown, replacingShown } from '../writes/shown-snapshots.ts';
import { afterWrites, takeTurn } from '../writes/turns.ts';
import { type SeenWrite, type SnapshotFamily, writeAsSeen } from '../writes/write-as-seen.ts';
import { designGraphSnapshotKeys, mappingSnapshotKey, mappingSnapshotKeys } from './design-keys.ts';
import type { Design } from './design-records.ts';
import { type DesignTagFilter, designTagFilterParams } from './design-tag-filter.ts';
import { useWithPendingChanges } from './pending-design-changes.ts';
import type { Rule, RuleGroup } from './rule-records.ts';

/** A test case with the designs that it and its steps are linked to. */
export type MappedTestCase = TestCase & { designIds: string[]; stepDesignIds: string[] };

/** What is linked to what in a project. The tag filter restricts `designs` only. */
export type MappingSnapshot = {
  designs: Design[];
  rules: Rule[];
  ruleGroups: RuleGroup[];
  testCases: MappedTestCase[];
  testCaseSections: TestCaseSection[];
  workspaceRevision: WorkspaceRevision;
  snapshotVersion: MappingVersion;
};

/** Keeps one project's data on screen while another filter loads, and never another project's. */
export function keepDataOfProject(projectId: string) {
  return <Data>(data: Data | undefined, query: { queryKey: QueryKey } | undefined) =>
    query?.queryKey[1] === projectId ? data : undefined;
}

/** The service's refusal to list a project that is too large for one snapshot. */
export function isWorkspaceCapacityError(error: unknown): boolean {
  return refusalOf(error).messageKey === 'api.error.workspace.capacity';
}

export const fetchMappingSnapshot = (projectId: string, filter: DesignTagFilter = {}, signal?: AbortSignal) =>
  api.get<MappingSnapshot>(`/projects/${projectId}/mapping-snapshot`, designTagFilterParams(filter), {
    ...wholeProjectRequest,
    signal,
    shape: shapes.mapping,
  });

export function useMappingSnapshot(
  projectId: string,
  filter: DesignTagFilter = {},
  options: { enabled?: boolean } = {},
) {
  const select = useWithPendingChanges<MappingSnapshot>(projectId);
  return useQuery({
    select,
    queryKey: mappingSnapshotKey(projectId, filter),
    queryFn: replacingShown(
      mappingSnapshotKeys.project(projectId),
      afterWrites({ group: projectId }, async (signal) =>
        requireData((await fetchMappingSnapshot(projectId, filter, signal)).data),
      ),
    ),
    enabled: projectId !== '' && options.enabled !== false,
    placeholderData: keepDataOfProject(projectId),
    ...wholeProjectQuery,
  });
}

/**
 * Has the project's read models read again, or every project's. Each change of designs, tags, rules, sections,
 * test cases or links ends with this.
 */
export function invalidateMappingQueries(client: QueryClient, projectId?: string): Promise<void> {
  return projectId
    ? invalidate(client, mappingSnapshotKeys.project(projectId), designGraphSnapshotKeys.project(projectId))
    : invalidate(client, mappingSnapshotKeys.all, designGraphSnapshotKeys.all);
}

/** What every write of designs and rules touches. */
export const mappingWrite = (projectId: string) => ({
  group: projectId,
  outdates: [mappingSnapshotKeys.project(projectId)],
});

/** For writes of the whole project's mapping. */
export const mappingFamily = (client: QueryClient, projectId: string): SnapshotFamily<MappingSnapshot> => ({
  key: mappingSnapshotKeys.project(projectId),
  read: async () => {
    const newest = requireData((await fetchMappingSnapshot(projectId)).data);
    showNewerDesigns(client, projectId, newest.designs);
    return newest;
  },
});

/** What is shown under a filter must not be older than the version that the next write names. */
function showNewerDesigns(client: QueryClient, projectId: string, read: Design[]): void {
  const newest = new Map(read.map((design) => [design.id, design]));
  editViews<MappingSnapshot>(client, mappingSnapshotKeys.project(projectId), (snapshot) => ({
    ...snapshot,
    designs: snapshot.designs.map((design) => {
      const newer = newest.get(design.id);
      return newer && newer.updatedAt > design.updatedAt ? newer : design;
    }),
  }));
}

/**
 * Sends a write that the service accepts only with the newest version of the mapping. `concerned` names the records
 * that the write removes or overwrites, which the user has to have seen as they are now.
 */
export function writeMapping<Result>(
  client: QueryClient,
  projectId: string,
  expectedVersion: MappingVersion,
  concerned: SeenWrite<MappingSnapshot, Result>['concerned'],
  send: (expectedVersion: MappingVersion) => Promise<Result>,
): Promise<Result> {
  const write = mappingWrite(projectId);
  const family = mappingFamily(client, projectId);
  rememberShown(client, write.outdates);
  const seen = recallShown<MappingSnapshot>(client, family.key, expectedVersion);
  return takeTurn(client, write, () => writeAsSeen(client, family, { seen, concerned, send }));
}
