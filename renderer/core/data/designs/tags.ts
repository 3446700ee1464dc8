/*
 * Reads, creates, renames and deletes the tags of a project, and defines which names a tag may
 * have. `useProjectTags` keeps the list under `projectTagsKey`, and the mutations invalidate that
 * same key. A rename goes further, because designs carry copies of their tags' names: it is
 * written through `changeSeenRecord`, then put into the cached list and into the cached designs.
 * The request functions can also be called without the hooks, but then the caller has to refresh
 * the cache.
 */
import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { z } from 'zod';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { RequestFailure } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { cancelReads, changeRecord, editView, invalidate, readOutdated } from '../cached-views.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type { UpdatedAt } from '../version-tokens.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { projectTagsKey } from './design-keys.ts';
import { mappingWrite } from './mapping.ts';
import { designSnapshots, renameTagOfDesigns } from './take-in-design.ts';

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

/**
 * The order of steps matters. The limit of 200 bounds the raw text before it is normalized, and
 * the limit of 40 applies afterwards, because NFKC can lengthen a name. Nothing is trimmed: ' a'
 * is refused for its space instead of becoming 'a'.
 */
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

/**
 * Awaits the call without returning its reply, and leaves the cached list as it was.
 */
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
    // Also runs for no project at all if `enabled` is dropped, since an empty id would still make
    // a path.
    queryFn: async () => requireData((await fetchProjectTags(projectId)).data),
    enabled: projectId !== '',
  });
}

type TagUpdate = SeenChange<Tag, Pick<Tag, 'name'>>;

/** The service answers one tag by its whole list. */
async function fetchTag(projectId: string, tagId: string): Promise<Tag> {
  // Throws the same kind of error as a refused request when the list lacks the tag, so that a tag
  // deleted meanwhile can be handled by status and message key like other failures.
  const tag = requireData((await fetchProjectTags(projectId)).data).find(({ id }) => id === tagId);
  if (!tag)
    throw new RequestFailure('The tag is gone', {
      status: 404,
      data: { messageKey: 'api.error.tag.notFound' },
    });
  return tag;
}

const renameTag = (client: QueryClient, projectId: string, { seen, change }: TagUpdate) =>
  changeSeenRecord(client, {
    ...mappingWrite(projectId),
    recordId: seen.id,
    seen,
    version: seen.updatedAt,
    change,
    read: () => fetchTag(projectId, seen.id),
    fieldsOf: (tag) => tag,
    versionOf: ({ updatedAt }) => updatedAt,
    // The request needs a name, while `left` may come without one; the name that the screen saw
    // then fills the gap. The version falls back to the seen one in the same way.
    send: async ({ name = seen.name }, expectedUpdatedAt = seen.updatedAt) =>
      requireData((await updateProjectTag(projectId, seen.id, { name, expectedUpdatedAt })).data).tag,
  });

/** Each call ends when the tags have been read again: whoever awaits a new tag finds it in the list. */
export function useTagMutations(projectId: string) {
  const client = useQueryClient();
  // `onSuccess` returns its promise, so the mutation waits for the reading. `onError` does not, so
  // the failure reaches the caller without delay.
  const options = {
    onSuccess: () => invalidate(client, projectTagsKey(projectId)),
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
    // Stops readings of the design snapshots that are under way, since one begun before the rename
    // could finish later and bring the old name back.
    onMutate: () => cancelReads(client, ...designSnapshots(projectId)),
    // Runs after failure as well as success, and makes up for the readings that `onMutate`
    // cancelled. It is not awaited.
    onSettled: () => void readOutdated(client, ...designSnapshots(projectId)),
    mutationFn: async (update: TagUpdate) => {
      const tag = await renameTag(client, projectId, update);
      // Changes the list and the designs from the stored tag, not from the typed name, so both
      // show what the service kept. This happens before `onSuccess` reads the list again.
      editView<Tag[]>(client, projectTagsKey(projectId), (tags) => changeRecord(tags, tag.id, () => tag));
      renameTagOfDesigns(client, projectId, tag);
      return { tag };
    },
  });
  return { create, update };
}
