import { type QueryClient, type QueryState, useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import { shareRecords } from '../share-records.ts';
import type { DesignGraphVersion, WorkspaceRevision } from '../version-tokens.ts';
import { afterWrites } from '../writes/turns.ts';
import type { DesignConnection } from './design-connection-records.ts';
import { designGraphMutationKey, designGraphSnapshotKey, designGraphSnapshotKeys } from './design-keys.ts';
import type { Design } from './design-records.ts';
import { type DesignTagFilter, designTagFilterParams } from './design-tag-filter.ts';
import { invalidateMappingQueries, keepDataOfProject, retryMappingSnapshot } from './mapping.ts';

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
  return useQuery({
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

/**
 * Calls the write with the version that was read last. A queued write starts long after it was asked for, and the
 * writes ahead of it may have changed the version.
 */
export function runWithExpectedVersion<Result>(
  client: QueryClient,
  projectId: string,
  { expectedVersion, execute }: { expectedVersion: DesignGraphVersion; execute: GraphWrite<Result> },
): Promise<Result> {
  const [newest] = client
    .getQueryCache()
    .findAll({ queryKey: designGraphSnapshotKeys.project(projectId) })
    .map((query) => query.state as QueryState<DesignGraphSnapshot>)
    .filter(({ data }) => data !== undefined)
    .sort((a, b) => b.dataUpdatedAt - a.dataUpdatedAt);
  return execute(newest?.data?.snapshotVersion ?? expectedVersion);
}

type GraphWrite<Result> = (expectedVersion: DesignGraphVersion) => Promise<Result>;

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
