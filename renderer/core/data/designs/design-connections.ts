import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { notifyApiError } from '../../errors/notify-api-error.ts';
import { cancelReads, changeRecord, editView } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import type { DesignGraphVersion } from '../version-tokens.ts';
import {
  type ConnectionStyle,
  DESIGN_CONNECTION_STYLE,
  type DesignConnection,
  newOptimisticConnectionId,
} from './design-connection-records.ts';
import {
  type DesignGraphSnapshot,
  designGraphMutationScope,
  invalidateAfterLastGraphMutation,
  runWithExpectedVersion,
  withConnections,
} from './design-graph.ts';
import { designGraphMutationKey, designGraphSnapshotKey, designGraphSnapshotKeys } from './design-keys.ts';

type ConnectionCreateInput = Pick<DesignConnection, 'projectId' | 'sourceDesignId' | 'targetDesignId'> &
  Partial<ConnectionStyle & Pick<DesignConnection, 'sourceHandle' | 'targetHandle'>> & {
    expectedVersion: DesignGraphVersion;
  };

type ConnectionStyleInput = ConnectionStyle & { expectedVersion: DesignGraphVersion };

export const createDesignConnection = ({ sourceHandle, targetHandle, ...input }: ConnectionCreateInput) =>
  api.post<DesignConnection>('/design-connections', {
    ...input,
    sourceHandle: sourceHandle ?? null,
    targetHandle: targetHandle ?? null,
  });

export const updateDesignConnection = (id: string, body: ConnectionStyleInput & { projectId: string }) =>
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

export function useDeleteDesignConnection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    ...graphWriteOptions(client, projectId),
    mutationFn: ({ id, expectedVersion: asked }: { id: string; expectedVersion: DesignGraphVersion }) =>
      runWithExpectedVersion(client, projectId, {
        expectedVersion: asked,
        execute: (expectedVersion) => deleteDesignConnection(id, projectId, expectedVersion),
      }),
    onMutate: async ({ id }) => {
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

export function useUpdateDesignConnection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    ...graphWriteOptions(client, projectId),
    mutationFn: ({ id, payload }: { id: string; payload: ConnectionStyleInput }) =>
      runWithExpectedVersion(client, projectId, {
        expectedVersion: payload.expectedVersion,
        execute: async (expectedVersion) =>
          (await updateDesignConnection(id, { ...payload, expectedVersion, projectId })).data,
      }),
    onMutate: async ({ id, payload: { color, lineType } }) => {
      await cancelReads(client, designGraphSnapshotKeys.project(projectId));
      const previous = getConnections(client, projectId).find((connection) => connection.id === id);
      const updatedAt = new Date().toISOString();
      editConnections(client, projectId, (connections) =>
        changeRecord(connections, id, (connection) => ({ ...connection, color, lineType, updatedAt })),
      );
      return { previous };
    },
    onSuccess: (stored, { id }) => {
      editConnections(client, projectId, (connections) => changeRecord(connections, id, () => stored));
    },
    onError: (error, { id, payload }, context) => {
      const previous = context?.previous;
      editConnections(client, projectId, (connections) =>
        changeRecord(connections, id, (connection) => {
          // A later restyle of the same line stands.
          const isOurs = connection.color === payload.color && connection.lineType === payload.lineType;
          if (!previous || !isOurs) return connection;
          const { color, lineType, updatedAt } = previous;
          return { ...connection, color, lineType, updatedAt };
        }),
      );
      notifyApiError(error);
    },
  });
}
