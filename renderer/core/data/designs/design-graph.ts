import { type QueryClient, type QueryState, useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type { DesignGraphVersion, WorkspaceRevision } from '../version-tokens.ts';
import { wholeProjectQuery, wholeProjectRequest } from '../whole-project.ts';
import { isStaleVersion } from '../writes/is-stale-version.ts';
import { takeInReading } from '../writes/shown-change.ts';
import { afterWrites } from '../writes/turns.ts';
import type { DesignConnection } from './design-connection-records.ts';
import { designGraphSnapshotKey, designGraphSnapshotKeys } from './design-keys.ts';
import type { Design } from './design-records.ts';
import { type DesignTagFilter, designTagFilterParams } from './design-tag-filter.ts';
import { keepDataOfProject } from './mapping.ts';
import { useWithPendingChanges } from './pending-design-changes.ts';

/** A project's designs and the lines between them. */
export type DesignGraphSnapshot = {
  designs: Design[];
  connections: DesignConnection[];
  visibleDesignIds: string[];
  workspaceRevision: WorkspaceRevision;
  snapshotVersion: DesignGraphVersion;
  /** Anything but true means that designs or lines may still be missing. */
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
    { ...wholeProjectRequest, signal, shape: shapes.designGraph },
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
    placeholderData: keepDataOfProject(projectId),
    ...wholeProjectQuery,
  });
}

/** What a write had to read is shown as well, so that nobody reads it a second time. */
export const readNewestGraph = (client: QueryClient, projectId: string): Promise<DesignGraphSnapshot> =>
  takeInReading(client, designGraphSnapshotKey(projectId), async () =>
    requireData((await fetchDesignGraphSnapshot(projectId)).data),
  );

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
    const graph = await readNewestGraph(client, projectId);
    if (!isAsSeen(graph)) throw error;
    return execute(graph.snapshotVersion);
  }
}
