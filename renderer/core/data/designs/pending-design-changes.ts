import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import { changeRecord } from '../cached-views.ts';
import { usePendingVariables } from '../pending-variables.ts';
import type { SeenChange } from '../writes/change-seen-record.ts';
import { mergeEntries } from '../writes/rebase-change.ts';
import { designChangesKey, projectTagsKey } from './design-keys.ts';
import { type Design, type DesignContent, type DesignLayout, tagIdsOf } from './design-records.ts';

type Change = SeenChange<Design, DesignContent & DesignLayout>;

/**
 * Shows designs as the user has left them while the changes are still to be stored. The cache keeps what the service
 * has said, so that a refused change disappears alone.
 */
export function useWithPendingChanges<Snapshot extends { designs: Design[] }>(projectId: string) {
  const client = useQueryClient();
  const changes = usePendingVariables<Change>(designChangesKey(projectId));
  return useCallback(
    (snapshot: Snapshot): Snapshot =>
      changes.length === 0
        ? snapshot
        : { ...snapshot, designs: changes.reduce(showChange(client, projectId), snapshot.designs) },
    [client, projectId, changes],
  );
}

const showChange = (client: QueryClient, projectId: string) => (designs: Design[], change: Change) =>
  changeRecord(designs, change.seen.id, (design) => withChange(client, projectId, design, change));

function withChange(
  client: QueryClient,
  projectId: string,
  design: Design,
  { seen, change: { tagIds, ...fields } }: Change,
): Design {
  if (!tagIds) return { ...design, ...fields };
  const ids = mergeEntries({ seen: tagIdsOf(seen), mine: tagIds, theirs: tagIdsOf(design) });
  // A tag that isn't cached yet shows its id until the tags have been read.
  const known = [...(client.getQueryData<Design['tags']>(projectTagsKey(projectId)) ?? []), ...design.tags];
  const tags = ids.map((id) => ({ id, name: known.find((tag) => tag.id === id)?.name ?? id }));
  return { ...design, ...fields, tags };
}
