import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { z } from 'zod';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { changeRecord, editView, invalidate } from '../cached-views.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type { UpdatedAt } from '../version-tokens.ts';
import { updateRecord } from '../writes/record-writes.ts';
import { designKeys, projectTagsKey } from './design-keys.ts';
import { invalidateMappingQueries, mappingWrite } from './mapping.ts';

export type Tag = {
  id: string;
  name: string;
  projectId: string;
  createdById: string | null;
  designCount: number;
  createdAt: string;
  updatedAt: UpdatedAt;
};

/** Option of a tag picker that makes the typed tag; it never reaches the service. */
export const CREATE_TAG_OPTION_VALUE = '__create_project_tag__';

export const designTagNameSchema = z
  .string()
  .max(200)
  .transform((name) => name.normalize('NFKC'))
  .pipe(
    z
      .string()
      .min(1)
      .max(40)
      .regex(/^[^\p{White_Space}\p{Cc}]*$/u, 'workspace.tags.whitespace' satisfies MessageKey),
  );

export const tagNameFormSchema = z.object({ name: designTagNameSchema });

/** Two names are the same tag when their keys are equal. */
export const normalizeTagNameKey = (name: string) => name.normalize('NFKC').trim().toLowerCase();

export const fetchProjectTags = (projectId: string) =>
  api.get<Tag[]>(`/projects/${projectId}/tags`, undefined, { shape: shapes.tags });

export const createProjectTag = (projectId: string, name: string) =>
  api.post<{ tag: Tag }>(`/projects/${projectId}/tags`, { name });

export const updateProjectTag = (
  projectId: string,
  tagId: string,
  body: { name: string; expectedUpdatedAt: UpdatedAt },
) => api.patch<{ tag: Tag }>(`/projects/${projectId}/tags/${tagId}`, body);

export async function deleteProjectTag(
  projectId: string,
  tagId: string,
  expectedUpdatedAt: UpdatedAt,
): Promise<void> {
  await api.delete(`/projects/${projectId}/tags/${tagId}`, { expectedUpdatedAt });
}

export function useProjectTags(projectId: string) {
  return useQuery({
    queryKey: projectTagsKey(projectId),
    queryFn: async () => requireData((await fetchProjectTags(projectId)).data),
    enabled: projectId !== '',
  });
}

type TagUpdate = {
  tagId: string;
  name: string;
  expectedUpdatedAt: UpdatedAt;
  /** Called before the tags are read again; until then a search by name doesn't find this tag. */
  onStored?: (tag: Tag) => void;
};

/** Each call ends when the tags have been read again: whoever awaits a new tag finds it in the list. */
export function useTagMutations(projectId: string) {
  const client = useQueryClient();
  const options = {
    onSuccess: () =>
      Promise.all([
        invalidate(client, projectTagsKey(projectId), designKeys.lists(projectId), designKeys.all),
        invalidateMappingQueries(client, projectId),
      ]),
    onError: (error: Error) => {
      showApiErrorModal(error);
      // Somebody else may have taken the name or changed the tag, which the next attempt has to start from.
      void invalidate(client, projectTagsKey(projectId));
    },
  };
  const create = useMutation({
    ...options,
    mutationFn: async (name: string) => requireData((await createProjectTag(projectId, name)).data),
  });
  const update = useMutation({
    ...options,
    mutationFn: async ({ tagId, onStored, ...body }: TagUpdate) => {
      const tag = await updateRecord(
        client,
        mappingWrite(projectId),
        tagId,
        body,
        async (change) => requireData((await updateProjectTag(projectId, tagId, change)).data).tag,
      );
      editView<Tag[]>(client, projectTagsKey(projectId), (tags) => changeRecord(tags, tag.id, () => tag));
      onStored?.(tag);
      return { tag };
    },
  });
  return { create, update };
}
