import {
  type QueryClient,
  type QueryKey,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { cancelReads, changeRecord, editView, editViews, invalidate, restoreViews } from '../cached-views.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import { createRecord, updateRecord } from '../writes/record-writes.ts';
import { afterWrites } from '../writes/turns.ts';
import { designGraphSnapshotKeys, designKeys, mappingSnapshotKeys, projectTagsKey } from './design-keys.ts';
import type {
  Design,
  DesignCreateInput,
  DesignDetail,
  DesignLayoutPayload,
  DesignUpdatePayload,
  DesignWritten,
} from './design-records.ts';
import { invalidateMappingQueries, mappingWrite } from './mapping.ts';
import { notifyDone } from './notify-done.ts';
import type { Tag } from './tags.ts';

/** Designs are written one after another; their notices must not pile up. */
const briefly = 2000;

export const fetchDesign = (designId: string, projectId: string) =>
  api.get<DesignDetail>(`/designs/${designId}`, { projectId }, { shape: shapes.designDetail });

export const postDesign = (body: DesignCreateInput) => api.post<DesignWritten>('/designs', body);

export const patchDesign = (
  designId: string,
  body: (DesignUpdatePayload | DesignLayoutPayload) & { projectId: string },
) => api.patch<DesignWritten | undefined>(`/designs/${designId}`, body);

export function useDesign(designId: string, projectId: string) {
  return useQuery({
    queryKey: designKeys.detail(designId, projectId),
    queryFn: afterWrites({ group: projectId, recordId: designId }, async () => {
      if (!designId || !projectId) throw new Error('Design and Project IDs are required');
      return (await fetchDesign(designId, projectId)).data;
    }),
    enabled: Boolean(designId && projectId),
  });
}

/** The caller keeps the idempotency key until the design is stored. */
export function useCreateDesign() {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (input: DesignCreateInput) =>
      createRecord(client, mappingWrite(input.projectId), async () => (await postDesign(input)).data),
    onSuccess: (_design, { projectId }) => {
      void invalidate(client, projectTagsKey(projectId), designKeys.lists(projectId));
      void invalidateMappingQueries(client, projectId);
      notifyDone('designs.notification.create', briefly);
    },
    onError: showApiErrorModal,
  });
}

type DesignUpdate = { id: string; payload: DesignUpdatePayload; suppressNotification?: boolean };

/** Changes a design in every cached view at once; the call ends when the views have been read again. */
export function useUpdateDesign(projectId: string) {
  const client = useQueryClient();
  const snapshots = [mappingSnapshotKeys.project(projectId), designGraphSnapshotKeys.project(projectId)];
  return useMutation({
    mutationFn: ({ id, payload }: DesignUpdate) =>
      updateRecord(
        client,
        mappingWrite(projectId),
        id,
        payload,
        async (change) => (await patchDesign(id, { ...change, projectId })).data,
      ),
    onMutate: async ({ id, payload }) => {
      const detailKey = designKeys.detail(id, projectId);
      await cancelReads(client, ...snapshots, detailKey);
      const views = [...snapshots, detailKey].flatMap((queryKey) => client.getQueriesData({ queryKey }));
      const { expectedUpdatedAt: _token, tagIds, ...fields } = payload;
      const change = { ...fields, ...(tagIds && { tags: namedTags(client, projectId, tagIds) }) };
      changeDesign(client, snapshots, detailKey, id, change);
      return { views };
    },
    onSuccess: (stored, { id, suppressNotification }) => {
      if (stored) changeDesign(client, snapshots, designKeys.detail(id, projectId), id, stored);
      if (!suppressNotification) notifyDone('designs.notification.update', briefly);
    },
    onError: (error, _update, context) => {
      if (context) restoreViews(client, context.views);
      showApiErrorModal(error);
    },
    onSettled: (_stored, _error, { id }) =>
      Promise.all([
        invalidate(client, projectTagsKey(projectId), designKeys.detail(id, projectId)),
        invalidateMappingQueries(client, projectId),
      ]),
  });
}

function changeDesign(
  client: QueryClient,
  snapshots: QueryKey[],
  detailKey: QueryKey,
  id: string,
  change: Partial<Design>,
): void {
  for (const prefix of snapshots) {
    editViews<{ designs: Design[] }>(client, prefix, (snapshot) => ({
      ...snapshot,
      designs: changeRecord(snapshot.designs, id, (design) => ({ ...design, ...change })),
    }));
  }
  editView<DesignDetail>(client, detailKey, (design) => ({ ...design, ...change }));
}

/** A tag that isn't cached yet shows its id until the tags have been read. */
function namedTags(client: QueryClient, projectId: string, tagIds: string[]) {
  const tags = client.getQueryData<Tag[]>(projectTagsKey(projectId));
  return tagIds.map((id) => ({ id, name: tags?.find((tag) => tag.id === id)?.name ?? id }));
}
