import { useQueryClient } from '@tanstack/react-query';
import { translate } from '../../errors/translate.ts';
import { cancelReads, editViews, invalidate } from '../cached-views.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { changeDesignLayout, type LayoutChange } from './change-design.ts';
import type { DesignGraphSnapshot } from './design-graph.ts';
import {
  designGraphSnapshotKeys,
  designKeys,
  designLayoutMutationKey,
  mappingSnapshotKeys,
} from './design-keys.ts';
import { invalidateMappingQueries, type MappingSnapshot } from './mapping.ts';
import { takeInDesign } from './take-in-design.ts';

/**
 * Stores where designs lie and how large they are, one after another. What fails for the moment is tried again; what
 * is refused, or what somebody else has changed too, stays in a notice.
 */
export function useDesignLayoutSaver(projectId: string) {
  const client = useQueryClient();
  const mutationKey = designLayoutMutationKey(projectId);
  return useKeptWrite({
    mutationKey,
    mutationFn: (change: LayoutChange) => changeDesignLayout(client, projectId, change),
    what: ({ seen }) => `${seen.title} · ${translate('designs.layout', '')}`,
    choiceOf: ({ seen, change }) => `${Object.keys(change)} ${seen.id}`,
    conflict: 'workspace.layout.conflictDescription',
    holdsText: true,
    // The graph is read again after the last save only; an answer from before a save would undo it on screen till then.
    onMutate: () =>
      cancelReads(client, designGraphSnapshotKeys.project(projectId), mappingSnapshotKeys.project(projectId)),
    onSuccess: ({ design: { canvasX, canvasY, nodeSize }, workspaceRevision, replaced }, { seen }) => {
      takeInDesign(client, projectId, seen.id, { canvasX, canvasY, nodeSize });
      // Only there the arrangement is known to be the new one; others are read again after the last save.
      const takeIn = <Snapshot extends DesignGraphSnapshot | MappingSnapshot>(snapshot: Snapshot) =>
        snapshot.workspaceRevision === replaced ? { ...snapshot, workspaceRevision } : snapshot;
      editViews<DesignGraphSnapshot>(client, designGraphSnapshotKeys.project(projectId), takeIn);
      editViews<MappingSnapshot>(client, mappingSnapshotKeys.project(projectId), takeIn);
    },
    onSettled: () => {
      // The save that is just settling still counts.
      if (client.isMutating({ mutationKey }) > 1) return;
      void invalidateMappingQueries(client, projectId);
      void invalidate(client, designKeys.all);
    },
  });
}
