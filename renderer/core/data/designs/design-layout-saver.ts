import { useQueryClient } from '@tanstack/react-query';
import { translate } from '../../errors/translate.ts';
import { cancelReads, editViews, readOutdated } from '../cached-views.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { changeDesignLayout, type LayoutChange } from './change-design.ts';
import type { DesignGraphSnapshot } from './design-graph.ts';
import { designLayoutMutationKey } from './design-keys.ts';
import { invalidateMappingQueries, type MappingSnapshot } from './mapping.ts';
import { designSnapshots, takeInDesign } from './take-in-design.ts';

type Arrangement = Pick<DesignGraphSnapshot, 'workspaceRevision'> | undefined;

/**
 * Stores where designs lie and how large they are, one after another. What fails for the moment is tried again; what
 * is refused, or what somebody else has changed too, stays in a notice.
 */
export function useDesignLayoutSaver(projectId: string) {
  const client = useQueryClient();
  const snapshots = designSnapshots(projectId);
  return useKeptWrite({
    mutationKey: designLayoutMutationKey(projectId),
    mutationFn: (change: LayoutChange) => changeDesignLayout(client, projectId, change),
    what: ({ seen }) => `${seen.title} · ${translate('designs.layout', '')}`,
    choiceOf: ({ seen, change }) => `${Object.keys(change)} ${seen.id}`,
    conflict: 'workspace.layout.conflictDescription',
    holdsText: true,
    onMutate: () => cancelReads(client, ...snapshots),
    onSuccess: ({ design: { canvasX, canvasY, nodeSize }, workspaceRevision, replaced }, { seen }) => {
      takeInDesign(client, projectId, seen.id, { canvasX, canvasY, nodeSize });
      // Only there the arrangement is known to be the new one. Others lack what somebody else has moved.
      const takeIn = <Snapshot extends DesignGraphSnapshot | MappingSnapshot>(snapshot: Snapshot) =>
        snapshot.workspaceRevision === replaced ? { ...snapshot, workspaceRevision } : snapshot;
      for (const queryKey of snapshots)
        editViews<DesignGraphSnapshot | MappingSnapshot>(client, queryKey, takeIn);
      for (const queryKey of snapshots) {
        for (const query of client.getQueryCache().findAll({ queryKey }))
          if ((query.state.data as Arrangement)?.workspaceRevision !== workspaceRevision) query.invalidate();
      }
      void readOutdated(client, ...snapshots);
    },
    onError: () => void invalidateMappingQueries(client, projectId),
  });
}
