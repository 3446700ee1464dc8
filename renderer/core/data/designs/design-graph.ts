import { type QueryClient, type QueryState, useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import { shareRecords } from '../share-records.ts';
import type { DesignGraphVersion, WorkspaceRevision } from '../version-tokens.ts';
import { isStaleVersion } from '../writes/change-seen-record.ts';
import { afterWrites } from '../writes/turns.ts';
import type { DesignConnection } from './design-connection-records.ts';
import { designGraphMutationKey, designGraphSnapshotKey, designGraphSnapshotKeys } from './design-keys.ts';
import type { Design } from './design-records.ts';
import { type DesignTagFilter, designTagFilterParams } from './design-tag-filter.ts';
import { invalidateMappingQueries, keepDataOfProject, retryMappingSnapshot } from './mapping.ts';
import { useWithPendingChanges } from './pending-design-changes.ts';

/** A project's designs and the lines between them. */
export type DesignGraphSnapshot = {
  designs: Design[];
  connections: DesignConnection[];
  totals: { connections: number };
  visibleDesignIds: string[];
  workspaceRevision: WorkspaceRevision;
  snapshotVersion: DesignGraphVersion;
  /** Anything but true means that the totals can't be relied on yet. */
  complete: boolean;
};

export const fetchDesignGraphSnapshot = (
  projectId: string,
  filter: DesignTagFilter = {},
  signal?: AbortSignal,
) =>
  api.get<DesignGraphSnapshot>(
    `/projects/${projectId}/design-graph-snapshot`,
    designTagFilterParams(filter),
    { signal, skipRetry: true, shape: shapes.designGraph },
  );

export function useDesignGraphSnapshot(
  projectId: string,
  filter: DesignTagFilter = {},
  options: { enabled?: boolean } = {},
) {
  const select = useWithPendingChanges<DesignGraphSnapshot>(projectId);
  return useQuery({
    select,
    queryKey: designGraphSnapshotKey(projectId, filter),
    queryFn: afterWrites({ group: projectId }, async (signal) =>
      requireData((await fetchDesignGraphSnapshot(projectId, filter, signal)).data),
    ),
    enabled: projectId !== '' && options.enabled !== false,
    retry: retryMappingSnapshot,
    placeholderData: keepDataOfProject(projectId),
    structuralSharing: shareRecords,
  });
}

/** The writes of one project's graph reach the service one at a time, in the order they were made. */
export const designGraphMutationScope = (projectId: string) => ({ id: `design-graph-mutation:${projectId}` });

export const withConnections = (
  snapshot: DesignGraphSnapshot,
  connections: DesignConnection[],
): DesignGraphSnapshot => ({
  ...snapshot,
  connections,
  totals: { ...snapshot.totals, connections: connections.length },
});

type GraphWrite<Result> = {
  expectedVersion: DesignGraphVersion;
  /** Whether what the write names still is as the user saw it. */
  isAsSeen?: (graph: DesignGraphSnapshot) => boolean;
  execute: (expectedVersion: DesignGraphVersion) => Promise<Result>;
};

/**
 * Calls the write with the version that was read last. A queued write starts long after it was asked for, and the
 * writes ahead of it may have changed the version. It speaks of the whole project: when somebody else has changed
 * other records alone, the write goes out again.
 */
export async function runWithExpectedVersion<Result>(
  client: QueryClient,
  projectId: string,
  { expectedVersion, isAsSeen = () => true, execute }: GraphWrite<Result>,
): Promise<Result> {
  const [newest] = client
    .getQueryCache()
    .findAll({ queryKey: designGraphSnapshotKeys.project(projectId) })
    .map((query) => query.state as QueryState<DesignGraphSnapshot>)
    .filter(({ data }) => data !== undefined)
    .sort((a, b) => b.dataUpdatedAt - a.dataUpdatedAt);
  try {
    return await execute(newest?.data?.snapshotVersion ?? expectedVersion);
  } catch (error) {
    if (!isStaleVersion(error)) throw error;
    const graph = requireData((await fetchDesignGraphSnapshot(projectId)).data);
    if (!isAsSeen(graph)) throw error;
    return execute(graph.snapshotVersion);
  }
}

/**
 * Has the snapshots read once for several edits in a row, after the last write. The write that is just settling still
 * counts as running.
 */
export async function invalidateAfterLastGraphMutation(
  client: QueryClient,
  projectId: string,
): Promise<void> {
  if (client.isMutating({ mutationKey: designGraphMutationKey(projectId) }) > 1) return;
  await invalidateMappingQueries(client, projectId);
}
