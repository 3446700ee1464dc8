import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { notifyApiError } from '../../errors/notify-api-error.ts';
import { translate } from '../../errors/translate.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import { cancelReads, changeRecord, editViews, invalidate, readOutdated } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import type { DesignGraphVersion } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { type ShownChange, showChange, takeBackChange } from '../writes/shown-change.ts';
import { takeTurn } from '../writes/turns.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import {
  type ConnectionStyle,
  DESIGN_CONNECTION_STYLE,
  type DesignConnection,
  newOptimisticConnectionId,
} from './design-connection-records.ts';
import { type DesignGraphSnapshot, readNewestGraph, runWithExpectedVersion } from './design-graph.ts';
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

type Edit = (connections: DesignConnection[]) => DesignConnection[];

function editConnections(client: QueryClient, projectId: string, edit: Edit): void {
  editViews<DesignGraphSnapshot>(client, designGraphSnapshotKeys.project(projectId), (snapshot) => {
    const shown = new Set(snapshot.designs.map(({ id }) => id));
    const isShown = (line: DesignConnection) =>
      shown.has(line.sourceDesignId) && shown.has(line.targetDesignId);
    return { ...snapshot, connections: edit(snapshot.connections).filter(isShown) };
  });
}

/** The writes of one project's lines reach the service one at a time, in the order they were made. */
const lines = (projectId: string) => ({ group: projectId, recordId: 'lines' });

/** What the three writes of a project's lines have in common. */
function graphWriteOptions(client: QueryClient, projectId: string) {
  const graph = designGraphSnapshotKeys.project(projectId);
  return {
    mutationKey: designGraphMutationKey(projectId),
    /** Shows a change before it is stored. */
    async show(edit: Edit): Promise<ShownChange> {
      await cancelReads(client, graph);
      return showChange(client, [graph], () => editConnections(client, projectId, edit));
    },
    takeIn(edit: Edit): void {
      editConnections(client, projectId, edit);
      void readOutdated(client, graph);
    },
    takeBack(shown: ShownChange | undefined): void {
      takeBackChange(client, shown);
      void invalidate(client, graph);
    },
  };
}

export function useCreateDesignConnection(projectId: string) {
  const client = useQueryClient();
  const { mutationKey, show, takeIn, takeBack } = graphWriteOptions(client, projectId);
  return useMutation({
    mutationKey,
    mutationFn: (input: ConnectionCreateInput) =>
      takeTurn(client, lines(projectId), () =>
        runWithExpectedVersion(client, projectId, {
          expectedVersion: input.expectedVersion,
          execute: async (expectedVersion) =>
            (await createDesignConnection({ ...input, expectedVersion })).data,
        }),
      ),
    onMutate: async (input) => {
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
      const shown = await show((connections) => [...connections, placeholder]);
      return { ...shown, placeholderId: placeholder.id };
    },
    onSuccess: (created, _input, { placeholderId }) =>
      takeIn((connections) => {
        const others = connections.filter(({ id }) => id !== created.id && id !== placeholderId);
        const place = connections.findIndex(({ id }) => id === placeholderId);
        return others.toSpliced(place < 0 ? others.length : place, 0, created);
      }),
    onError: (error, _input, shown) => {
      takeBack(shown);
      notifyApiError(error);
    },
  });
}

type ConnectionDeletion = { seen: DesignConnection; expectedVersion: DesignGraphVersion };

export function useDeleteDesignConnection(projectId: string) {
  const client = useQueryClient();
  const { mutationKey, show, takeIn, takeBack } = graphWriteOptions(client, projectId);
  const without = (deleted: DesignConnection) => (connections: DesignConnection[]) =>
    connections.filter(({ id }) => id !== deleted.id);
  return useMutation({
    mutationKey,
    mutationFn: ({ seen, expectedVersion: asked }: ConnectionDeletion) =>
      takeTurn(client, lines(projectId), () =>
        runWithExpectedVersion(client, projectId, {
          expectedVersion: asked,
          isAsSeen: ({ connections }) =>
            connections.some(({ id, updatedAt }) => id === seen.id && updatedAt === seen.updatedAt),
          execute: (expectedVersion) => deleteDesignConnection(seen.id, projectId, expectedVersion),
        }),
      ),
    onMutate: ({ seen }) => show(without(seen)),
    onSuccess: (_reply, { seen }) => takeIn(without(seen)),
    onError: (error, _deletion, shown) => {
      takeBack(shown);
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
    partOf: lines(projectId).recordId,
    seen,
    version: undefined,
    change,
    unguarded: 'api.error.designGraph.versionConflict',
    read: async () => {
      const graph = await readNewestGraph(client, projectId);
      const connection = graph.connections.find(({ id }) => id === seen.id);
      if (!connection)
        throw new RequestFailure('The line is gone', {
          status: 404,
          data: {
            messageKey: 'api.error.designConnection.notFound',
          },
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
  const { mutationKey, show, takeIn, takeBack } = graphWriteOptions(client, projectId);
  return useKeptWrite({
    mutationKey,
    mutationFn: (change: SeenChange<DesignConnection, ConnectionStyle>) =>
      restyleConnection(client, projectId, change),
    what: ({ seen: { sourceDesignId, targetDesignId } }) =>
      `${titleOf(sourceDesignId)} → ${titleOf(targetDesignId)} · ${translate('designs.connectionStyle', '')}`,
    conflict: 'desktopWorkspace.conflict',
    holdsText: true,
    onMutate: ({ seen: { id }, change }) =>
      show((connections) => changeRecord(connections, id, (connection) => ({ ...connection, ...change }))),
    onSuccess: ({ connection }) =>
      takeIn((connections) => changeRecord(connections, connection.id, () => connection)),
    onError: (_error, _change, shown) => takeBack(shown),
  });
}
