import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { notifyApiError } from '../../errors/notify-api-error.ts';
import { translate } from '../../errors/translate.ts';
import { requireData } from '../../transport/require-data.ts';
import { serviceLikeError } from '../../transport/service-like-error.ts';
import { cancelReads, changeRecord, editView } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import type { DesignGraphVersion } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import {
  type ConnectionStyle,
  DESIGN_CONNECTION_STYLE,
  type DesignConnection,
  newOptimisticConnectionId,
} from './design-connection-records.ts';
import {
  type DesignGraphSnapshot,
  designGraphMutationScope,
  fetchDesignGraphSnapshot,
  invalidateAfterLastGraphMutation,
  runWithExpectedVersion,
  withConnections,
} from './design-graph.ts';
import { designGraphMutationKey, designGraphSnapshotKey, designGraphSnapshotKeys } from './design-keys.ts';

type ConnectionCreateInput = Pick<DesignConnection, 'projectId' | 'sourceDesignId' | 'targetDesignId'> &
  Partial<ConnectionStyle & Pick<DesignConnection, 'sourceHandle' | 'targetHandle'>> & {
    expectedVersion: DesignGraphVersion;
  };

type ConnectionStyleInput = ConnectionStyle & { projectId: string; expectedVersion: DesignGraphVersion };

export const createDesignConnection = ({ sourceHandle, targetHandle, ...input }: ConnectionCreateInput) =>
  api.post<DesignConnection>('/design-connections', {
    ...input,
    sourceHandle: sourceHandle ?? null,
    targetHandle: targetHandle ?? null,
  });

export const updateDesignConnection = (id: string, body: ConnectionStyleInput) =>
  api.patch<DesignConnection>(`/design-connections/${id}`, body);

export const deleteDesignConnection = (id: string, projectId: string, expectedVersion: DesignGraphVersion) =>
  api.delete(`/design-connections/${id}`, { projectId, expectedVersion });

function getConnections(client: QueryClient, projectId: string): DesignConnection[] {
  return client.getQueryData<DesignGraphSnapshot>(designGraphSnapshotKey(projectId))?.connections ?? [];
}

/** Edits the unfiltered graph; filtered ones follow when they are read again after the last write. */
function editConnections(
  client: QueryClient,
  projectId: string,
  edit: (connections: DesignConnection[]) => DesignConnection[],
): void {
  editView<DesignGraphSnapshot>(client, designGraphSnapshotKey(projectId), (snapshot) =>
    withConnections(snapshot, edit(snapshot.connections)),
  );
}

/** What the three writes of a project's graph have in common. */
function graphWriteOptions(client: QueryClient, projectId: string) {
  return {
    mutationKey: designGraphMutationKey(projectId),
    scope: designGraphMutationScope(projectId),
    onSettled: () => invalidateAfterLastGraphMutation(client, projectId),
  };
}

export function useCreateDesignConnection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    ...graphWriteOptions(client, projectId),
    mutationFn: (input: ConnectionCreateInput) =>
      runWithExpectedVersion(client, projectId, {
        expectedVersion: input.expectedVersion,
        execute: async (expectedVersion) =>
          (await createDesignConnection({ ...input, expectedVersion })).data,
      }),
    onMutate: async (input) => {
      await cancelReads(client, designGraphSnapshotKeys.project(projectId));
      const now = new Date().toISOString();
      const placeholder: DesignConnection = {
        id: newOptimisticConnectionId(),
        projectId: input.projectId,
        sourceDesignId: input.sourceDesignId,
        targetDesignId: input.targetDesignId,
        sourceHandle: input.sourceHandle ?? null,
        targetHandle: input.targetHandle ?? null,
        color: input.color ?? DESIGN_CONNECTION_STYLE.color,
        lineType: input.lineType ?? DESIGN_CONNECTION_STYLE.lineType,
        origin: 'MANUAL',
        createdAt: now,
        updatedAt: now,
      };
      editConnections(client, projectId, (connections) => [...connections, placeholder]);
      return { placeholderId: placeholder.id };
    },
    onSuccess: (created, _input, { placeholderId }) => {
      editConnections(client, projectId, (connections) => {
        const others = connections.filter(({ id }) => id !== created.id && id !== placeholderId);
        const place = connections.findIndex(({ id }) => id === placeholderId);
        return others.toSpliced(place < 0 ? others.length : place, 0, created);
      });
    },
    onError: (error, _input, context) => {
      editConnections(client, projectId, (connections) =>
        connections.filter(({ id }) => id !== context?.placeholderId),
      );
      notifyApiError(error);
    },
  });
}

type ConnectionDeletion = { seen: DesignConnection; expectedVersion: DesignGraphVersion };

export function useDeleteDesignConnection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    ...graphWriteOptions(client, projectId),
    mutationFn: ({ seen, expectedVersion: asked }: ConnectionDeletion) =>
      runWithExpectedVersion(client, projectId, {
        expectedVersion: asked,
        isAsSeen: ({ connections }) =>
          connections.some(({ id, updatedAt }) => id === seen.id && updatedAt === seen.updatedAt),
        execute: (expectedVersion) => deleteDesignConnection(seen.id, projectId, expectedVersion),
      }),
    onMutate: async ({ seen: { id } }) => {
      await cancelReads(client, designGraphSnapshotKeys.project(projectId));
      const connections = getConnections(client, projectId);
      const place = connections.findIndex((connection) => connection.id === id);
      editConnections(client, projectId, (current) => current.filter((connection) => connection.id !== id));
      return { removed: connections[place], place };
    },
    onError: (error, _deletion, context) => {
      const { removed, place = 0 } = context ?? {};
      if (removed) {
        editConnections(client, projectId, (connections) =>
          connections.some(({ id }) => id === removed.id)
            ? connections
            : connections.toSpliced(place, 0, removed),
        );
      }
      notifyApiError(error);
    },
  });
}

/** The service compares a style with nothing, so the graph is read before each write. */
function restyleConnection(
  client: QueryClient,
  projectId: string,
  { seen, change }: SeenChange<DesignConnection, ConnectionStyle>,
) {
  type Stored = { connection: DesignConnection; version: DesignGraphVersion };
  return changeSeenRecord<ConnectionStyle, Stored, DesignGraphVersion>(client, {
    group: projectId,
    recordId: seen.id,
    seen,
    version: undefined,
    change,
    unguarded: 'api.error.designGraph.versionConflict',
    read: async () => {
      const graph = requireData((await fetchDesignGraphSnapshot(projectId)).data);
      const connection = graph.connections.find(({ id }) => id === seen.id);
      if (!connection)
        throw serviceLikeError('The line is gone', 404, {
          messageKey: 'api.error.designConnection.notFound',
        });
      return { connection, version: graph.snapshotVersion };
    },
    fieldsOf: ({ connection }) => connection,
    versionOf: ({ version }) => version,
    send: async (left, version = '' as DesignGraphVersion, others) => {
      const { color, lineType } = { ...seen, ...others, ...left };
      const body = { color, lineType, projectId, expectedVersion: version };
      return { connection: (await updateDesignConnection(seen.id, body)).data, version };
    },
  });
}

export function useUpdateDesignConnection(projectId: string) {
  const client = useQueryClient();
  const titleOf = (designId: string) => {
    const graph = client.getQueryData<DesignGraphSnapshot>(designGraphSnapshotKey(projectId));
    return graph?.designs.find(({ id }) => id === designId)?.title ?? '';
  };
  return useKeptWrite({
    ...graphWriteOptions(client, projectId),
    mutationFn: (change: SeenChange<DesignConnection, ConnectionStyle>) =>
      restyleConnection(client, projectId, change),
    what: ({ seen: { sourceDesignId, targetDesignId } }) =>
      `${titleOf(sourceDesignId)} → ${titleOf(targetDesignId)} · ${translate('designs.connectionStyle', '')}`,
    conflict: 'desktopWorkspace.conflict',
    holdsText: true,
    onMutate: async ({ seen: { id }, change }) => {
      await cancelReads(client, designGraphSnapshotKeys.project(projectId));
      editConnections(client, projectId, (connections) =>
        changeRecord(connections, id, (connection) => ({ ...connection, ...change })),
      );
    },
    onSuccess: ({ connection }) => {
      editConnections(client, projectId, (connections) =>
        changeRecord(connections, connection.id, () => connection),
      );
    },
    onError: (_error, { seen, change }) => {
      editConnections(client, projectId, (connections) =>
        changeRecord(connections, seen.id, (connection) => {
          const fields = Object.keys(change) as (keyof ConnectionStyle)[];
          // A later restyle of the same line stands.
          const isOurs = fields.every((field) => connection[field] === change[field]);
          const former = Object.fromEntries(fields.map((field) => [field, seen[field]]));
          return isOurs ? { ...connection, ...former } : connection;
        }),
      );
    },
  });
}
