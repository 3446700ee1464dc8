import type { QueryClient } from '@tanstack/react-query';
import { changeRecord, editView, editViews, invalidate } from '../cached-views.ts';
import type { DesignGraphSnapshot } from './design-graph.ts';
import { designGraphSnapshotKeys, designKeys, mappingSnapshotKeys } from './design-keys.ts';
import { type Design, type DesignDetail, type DesignWritten, tagIdsOf } from './design-records.ts';
import type { DesignTagFilter } from './design-tag-filter.ts';
import type { MappingSnapshot } from './mapping.ts';

/** The snapshots that list a project's designs. */
export const designSnapshots = (projectId: string) =>
  [mappingSnapshotKeys.project(projectId), designGraphSnapshotKeys.project(projectId)] as const;

/** A reply to a write also names the versions of the snapshots, which no design has. */
function recordOf<Stored extends Partial<Design>>(stored: Stored): Stored {
  const {
    workspaceRevision: _r,
    designGraphVersion: _g,
    mappingVersion: _m,
    ...record
  } = stored as Stored & Partial<DesignWritten>;
  return record as unknown as Stored;
}

/** Puts what the service has stored of a design into every cached view. */
export function takeInDesign(
  client: QueryClient,
  projectId: string,
  id: string,
  stored: Partial<Design>,
): void {
  const fields = recordOf(stored);
  for (const prefix of designSnapshots(projectId))
    editViews<{ designs: Design[] }>(client, prefix, (snapshot) => ({
      ...snapshot,
      designs: changeRecord(snapshot.designs, id, (design) => ({ ...design, ...fields })),
    }));
  editView<DesignDetail>(client, designKeys.detail(id, projectId), (design) => ({ ...design, ...fields }));
}

/**
 * Lists a design that is new, or whose tags have changed, where a filter shows it now. A filtered graph is small, and
 * read again for the lines that come or go with the design.
 */
export function fileDesign(client: QueryClient, projectId: string, stored: Design): void {
  const design = recordOf(stored);
  const views = designSnapshots(projectId).flatMap((queryKey) =>
    client.getQueryCache().findAll({ queryKey }),
  );
  for (const { queryKey } of views) {
    const filter = queryKey[2] as DesignTagFilter | undefined;
    const isGraph = queryKey[0] === designGraphSnapshotKeys.all[0];
    const shown = client.getQueryData<{ designs: Design[] }>(queryKey)?.designs ?? [];
    const isShown = !filter || tagIdsOf(design).some((id) => filter.tagIds?.includes(id));
    if (isShown === shown.some(({ id }) => id === design.id)) continue;
    if (filter && (isGraph || filter.search)) void invalidate(client, queryKey);
    else
      editView<MappingSnapshot | DesignGraphSnapshot>(client, queryKey, (snapshot) => {
        const others = snapshot.designs.filter(({ id }) => id !== design.id);
        const designs = isShown ? [...others, design] : others;
        return isGraph
          ? { ...snapshot, designs, visibleDesignIds: designs.map(({ id }) => id) }
          : { ...snapshot, designs };
      });
  }
}

/** Gives a tag its new name on all designs that have it. */
export function renameTagOfDesigns(
  client: QueryClient,
  projectId: string,
  { id, name }: Design['tags'][number],
): void {
  const rename = <Shown extends Design>(design: Shown): Shown =>
    tagIdsOf(design).includes(id)
      ? { ...design, tags: changeRecord(design.tags, id, (tag) => ({ ...tag, name })) }
      : design;
  for (const prefix of designSnapshots(projectId))
    editViews<{ designs: Design[] }>(client, prefix, (snapshot) => ({
      ...snapshot,
      designs: snapshot.designs.map(rename),
    }));
  editViews<DesignDetail>(client, designKeys.all, rename);
}

/** Takes deleted designs off the screen, with their lines. */
export function removeDesigns(client: QueryClient, projectId: string, ids: readonly string[]): void {
  const isGone = (id: string) => ids.includes(id);
  const keep = (designs: Design[]) => designs.filter(({ id }) => !isGone(id));
  const [mapping, graph] = designSnapshots(projectId);
  editViews<MappingSnapshot>(client, mapping, (snapshot) => ({
    ...snapshot,
    designs: keep(snapshot.designs),
  }));
  editViews<DesignGraphSnapshot>(client, graph, (snapshot) => ({
    ...snapshot,
    designs: keep(snapshot.designs),
    visibleDesignIds: snapshot.visibleDesignIds.filter((id) => !isGone(id)),
    connections: snapshot.connections.filter(
      (line) => !isGone(line.sourceDesignId) && !isGone(line.targetDesignId),
    ),
  }));
}
