import type { QueryClient } from '@tanstack/react-query';
import { RequestFailure } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import type { WorkspaceRevision } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { noteOwnVersion, ownWriteCount, versionAfterOwnWrites } from '../writes/own-versions.ts';
import { mergeEntries } from '../writes/rebase-change.ts';
import { repeatPassing } from '../writes/repeat-passing.ts';
import { isSameValue } from '../writes/same-value.ts';
import { readNewestGraph } from './design-graph.ts';
import { type Design, type DesignContent, type DesignLayout, tagIdsOf } from './design-records.ts';
import { fetchDesign, patchDesign } from './design-requests.ts';
import { mappingWrite } from './mapping.ts';

const contentOf = (design: Design): Partial<DesignContent> => ({ ...design, tagIds: tagIdsOf(design) });

const designIsGone = () =>
  new RequestFailure('Design no longer exists', {
    status: 404,
    data: { messageKey: 'api.error.design.notFound' },
  });

/** Tags count by entry, so those that are changed are read first: own quick ticks add up, like a colleague's. */
export function changeDesign(
  client: QueryClient,
  projectId: string,
  { seen, change }: SeenChange<Design, DesignContent>,
): Promise<Design> {
  const { id } = seen;
  const read = async () => (await fetchDesign(id, projectId)).data;
  return changeSeenRecord<DesignContent, Design, Design['updatedAt']>(client, {
    ...mappingWrite(projectId),
    recordId: id,
    seen: contentOf(seen),
    version: seen.updatedAt,
    change,
    merges: { tagIds: mergeEntries },
    unguarded: change.tagIds && 'api.error.design.versionConflict',
    read,
    fieldsOf: contentOf,
    versionOf: ({ updatedAt }) => updatedAt,
    send: async ({ tagIds, ...fields }, expectedUpdatedAt = seen.updatedAt) => {
      const content = { ...fields, ...(tagIds && { tagIds: tagIds.toSorted() }) };
      return (await patchDesign(id, { ...content, projectId, expectedUpdatedAt })).data ?? read();
    },
  });
}

export type LayoutChange = SeenChange<Design, DesignLayout> & { workspaceRevision: WorkspaceRevision };

type StoredLayout = {
  design: Design;
  /** The revision of the project's whole arrangement. */
  workspaceRevision: WorkspaceRevision;
  /** The revision that a write of this page has led on from. */
  replaced?: WorkspaceRevision;
};

/** Places and sizes are fields like any other, but share one version that any move in the project changes. */
export async function changeDesignLayout(
  client: QueryClient,
  projectId: string,
  { seen, change, workspaceRevision }: LayoutChange,
): Promise<StoredLayout> {
  const stored = await changeSeenRecord<DesignLayout, StoredLayout, WorkspaceRevision>(client, {
    group: projectId,
    recordId: `layout ${projectId}`,
    seen,
    version: workspaceRevision,
    change,
    showsOwnWrites: true,
    read: async () => {
      const graph = await readNewestGraph(client, projectId);
      const design = graph.designs.find(({ id }) => id === seen.id);
      if (!design) throw designIsGone();
      return { design, workspaceRevision: graph.workspaceRevision };
    },
    fieldsOf: ({ design }) => design,
    versionOf: (stored) => stored.workspaceRevision,
    send: async (left, expectedWorkspaceRevision = workspaceRevision, others) => {
      // The service takes both coordinates or none.
      const isMove = 'canvasX' in left || 'canvasY' in left;
      const place = isMove && { canvasX: others.canvasX ?? null, canvasY: others.canvasY ?? null };
      const body = { ...place, ...left, projectId, expectedWorkspaceRevision };
      const design = requireData((await repeatPassing(() => patchDesign(seen.id, body))).data);
      if (!design.workspaceRevision) throw new Error('Layout response revision is missing');
      return {
        design,
        workspaceRevision: design.workspaceRevision,
        replaced: expectedWorkspaceRevision,
      };
    },
  });
  noteOwnMove(client, seen, stored.design);
  return stored;
}

/** A service may count a move as a change of the design, which later writes must not take for somebody else's. */
function noteOwnMove(client: QueryClient, seen: Design, stored: Design): void {
  // Another text or image is somebody else's change.
  if (!isSameValue(writtenOf(seen), writtenOf(stored))) return;
  const known = { seen: seen.updatedAt, fields: [], askedAt: ownWriteCount() };
  const from = versionAfterOwnWrites(client, seen.id, known);
  const fields = ['canvasX', 'canvasY', 'nodeSize'];
  if (stored.updatedAt !== from) noteOwnVersion(client, seen.id, stored.updatedAt, { from, fields });
}

const writtenOf = ({ title, description, imageUrl, imageKey, tags }: Design) => [
  ...[title, description, imageUrl, imageKey],
  ...tagIdsOf({ tags }).toSorted(),
];
