import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { useCallback, useState } from 'react';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { cancelReads, changeRecord, editViews, invalidate } from '../cached-views.ts';
import type { WorkspaceRevision } from '../version-tokens.ts';
import { takeTurn } from '../writes/turns.ts';
import type { DesignGraphSnapshot } from './design-graph.ts';
import {
  designGraphSnapshotKeys,
  designKeys,
  designLayoutMutationKey,
  mappingSnapshotKeys,
} from './design-keys.ts';
import type { Design, DesignLayout, DesignWritten } from './design-records.ts';
import { patchDesign } from './designs.ts';
import { invalidateMappingQueries, type MappingSnapshot } from './mapping.ts';

/** A design's new place or size, until the service has stored it. */
export type LayoutDraft = Partial<Pick<Design, 'canvasX' | 'canvasY' | 'nodeSize'>> & { requestId: string };

export type LayoutSave = {
  id: string;
  payload: DesignLayout;
  /** The revision that the user saw. */
  expectedWorkspaceRevision: WorkspaceRevision;
};

const noDrafts: ReadonlyMap<string, LayoutDraft> = new Map();

export type DesignLayoutSaver = ReturnType<typeof useDesignLayoutSaver>;

/**
 * Stores where designs lie and how large they are, one after another. After a refusal the user's layout stays on
 * screen until it is discarded.
 */
export function useDesignLayoutSaver(projectId: string) {
  const client = useQueryClient();
  const [drafts, setDrafts] = useState(noDrafts);
  const [failed, setFailed] = useState(false);
  /** For each revision that a save was based on, the revision that the save led to. */
  const [successors] = useState(() => new Map<WorkspaceRevision, WorkspaceRevision>());
  const mutationKey = designLayoutMutationKey(projectId);

  const { mutateAsync, isPending } = useMutation({
    mutationKey,
    scope: { id: `design-layout:${projectId}` },
    mutationFn: ({ id, payload, expectedWorkspaceRevision }: LayoutSave & { requestId: string }) =>
      takeTurn(client, { group: projectId, recordId: id }, async () => {
        const usedRevision = lastSuccessor(successors, expectedWorkspaceRevision);
        const body = { ...payload, projectId, expectedWorkspaceRevision: usedRevision };
        const design = requireData((await patchDesign(id, body)).data);
        if (!design.workspaceRevision) throw new Error('Layout response revision is missing');
        if (design.workspaceRevision !== usedRevision) successors.set(usedRevision, design.workspaceRevision);
        return { design, usedRevision };
      }),
    onMutate: () =>
      cancelReads(client, designGraphSnapshotKeys.project(projectId), mappingSnapshotKeys.project(projectId)),
    onSuccess: ({ design, usedRevision }, { id, requestId }) => {
      takeInLayout(client, projectId, design, usedRevision);
      setDrafts((current) => {
        if (current.get(id)?.requestId !== requestId) return current;
        const others = new Map(current);
        others.delete(id);
        return others;
      });
    },
    onError: (error) => {
      setFailed(true);
      showApiErrorModal(error);
    },
    onSettled: () => {
      // The save that is just settling still counts.
      if (client.isMutating({ mutationKey }) > 1) return;
      void invalidateMappingQueries(client, projectId);
      void invalidate(client, designKeys.all);
    },
  });

  const saveAsync = useCallback(
    (save: LayoutSave) => {
      const requestId = crypto.randomUUID();
      setDrafts((current) =>
        new Map(current).set(save.id, { ...current.get(save.id), ...save.payload, requestId }),
      );
      return mutateAsync({ ...save, requestId });
    },
    [mutateAsync],
  );

  const discard = () => {
    if (client.isMutating({ mutationKey }) > 0) return;
    successors.clear();
    setDrafts(noDrafts);
    setFailed(false);
    void invalidateMappingQueries(client, projectId);
  };

  return {
    drafts,
    failed,
    isPending,
    hasUnsavedChanges: isPending || drafts.size > 0,
    /** For callers that don't wait for the end; a failure is shown in any case. */
    save: (save: LayoutSave) => void saveAsync(save).catch(() => {}),
    saveAsync,
    discard,
  };
}

function lastSuccessor(
  successors: ReadonlyMap<WorkspaceRevision, WorkspaceRevision>,
  start: WorkspaceRevision,
): WorkspaceRevision {
  const visited = new Set([start]);
  let revision = start;
  for (;;) {
    const next = successors.get(revision);
    if (next === undefined || visited.has(next)) return revision;
    visited.add(next);
    revision = next;
  }
}

/** Updates the snapshots that the save was based on; others are read again after the last save. */
function takeInLayout(
  client: QueryClient,
  projectId: string,
  written: DesignWritten,
  usedRevision: WorkspaceRevision,
): void {
  const { workspaceRevision, designGraphVersion, mappingVersion, ...reply } = written;
  // A new title or tag that isn't stored yet already shows, and has to stay.
  const { title: _title, tags: _tags, ...stored } = reply;
  const takeIn = <Snapshot extends DesignGraphSnapshot | MappingSnapshot>(
    snapshot: Snapshot,
    snapshotVersion: Snapshot['snapshotVersion'],
  ): Snapshot =>
    snapshot.workspaceRevision === usedRevision
      ? {
          ...snapshot,
          workspaceRevision,
          snapshotVersion,
          designs: changeRecord(snapshot.designs, stored.id, (design) => ({ ...design, ...stored })),
        }
      : snapshot;
  editViews<DesignGraphSnapshot>(client, designGraphSnapshotKeys.project(projectId), (snapshot) =>
    takeIn(snapshot, designGraphVersion),
  );
  editViews<MappingSnapshot>(client, mappingSnapshotKeys.project(projectId), (snapshot) =>
    takeIn(snapshot, mappingVersion),
  );
}
