import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import { ChangedMeanwhile } from '../../errors/changed-meanwhile.ts';
import { dropReplacedWrites } from '../../errors/failed-writes.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { translate } from '../../errors/translate.ts';
import { cancelReads, invalidate, readOutdated } from '../cached-views.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { SeenChange } from '../writes/change-seen-record.ts';
import { choiceOfTitle } from '../writes/choice-of-title.ts';
import { createRecord } from '../writes/record-writes.ts';
import { repeatPassing } from '../writes/repeat-passing.ts';
import { afterWrites } from '../writes/turns.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { changeDesign } from './change-design.ts';
import { designChangesKey, designKeys, projectTagsKey } from './design-keys.ts';
import {
  type Design,
  type DesignContent,
  type DesignCreateInput,
  type DesignDetail,
  tagIdsOf,
} from './design-records.ts';
import { fetchDesign, postDesign } from './design-requests.ts';
import { invalidateMappingQueries, mappingWrite } from './mapping.ts';
import { notifyDone } from './notify-done.ts';
import { useWithPendingChanges } from './pending-design-changes.ts';
import { designSnapshots, fileDesign, takeInDesign } from './take-in-design.ts';

/** Designs are written one after another; their notices must not pile up. */
const briefly = 2000;

export function useDesign(designId: string, projectId: string) {
  const withPendingChanges = useWithPendingChanges<{ designs: DesignDetail[] }>(projectId);
  const select = useCallback(
    (design: DesignDetail) => withPendingChanges({ designs: [design] }).designs[0] ?? design,
    [withPendingChanges],
  );
  return useQuery({
    select,
    queryKey: designKeys.detail(designId, projectId),
    queryFn: afterWrites({ group: projectId, recordId: designId }, async () => {
      if (!designId || !projectId) throw new Error('Design and Project IDs are required');
      return (await fetchDesign(designId, projectId)).data;
    }),
    enabled: Boolean(designId && projectId),
  });
}

/** The caller keeps the idempotency key until the design is stored. */
function createOptions(client: QueryClient, pauses: number[] = []) {
  return {
    mutationFn: (input: DesignCreateInput) =>
      createRecord(
        client,
        mappingWrite(input.projectId),
        async () => (await repeatPassing(() => postDesign(input), pauses)).data,
      ),
    onMutate: ({ projectId }: DesignCreateInput) => cancelReads(client, ...designSnapshots(projectId)),
    onSuccess: (design: Design, { projectId }: DesignCreateInput) => {
      fileDesign(client, projectId, design);
      void invalidate(client, projectTagsKey(projectId), designKeys.lists(projectId));
      notifyDone('designs.notification.create', briefly);
    },
    onSettled: (_design: unknown, _error: unknown, { projectId }: DesignCreateInput) =>
      void readOutdated(client, ...designSnapshots(projectId)),
  };
}

/** For forms, which keep what was typed. After these pauses a design is sent again that failed for the moment only. */
export const useCreateDesign = (pauses?: number[]) =>
  useMutation({ ...createOptions(useQueryClient(), pauses), onError: showApiErrorModal });

/** For a form that is free for the next design at once. */
export const useCreateDesignInPassing = () =>
  useKeptWrite({ ...createOptions(useQueryClient()), what: ({ title }) => title, holdsText: true });

type DesignUpdate = SeenChange<Design, DesignContent> & { suppressNotification?: boolean };

function updateOptions(client: QueryClient, projectId: string) {
  return {
    onMutate: () => cancelReads(client, ...designSnapshots(projectId)),
    mutationFn: (update: DesignUpdate) => changeDesign(client, projectId, update),
    onSuccess: (stored: Design, { seen, change, suppressNotification }: DesignUpdate) => {
      dropReplacedWrites(choiceOfTitle({ seen, change }));
      // Where it lies may have been changed by a write that was answered before.
      const { canvasX: _x, canvasY: _y, nodeSize: _size, ...content } = stored;
      takeInDesign(client, projectId, seen.id, content);
      if (change.tagIds) {
        fileDesign(client, projectId, stored);
        void invalidate(client, projectTagsKey(projectId));
      }
      // They name the designs of their steps.
      if (change.title !== undefined) void invalidate(client, testCaseKeys.details);
      void readOutdated(client, ...designSnapshots(projectId));
      if (!suppressNotification) notifyDone('designs.notification.update', briefly);
    },
    onError: (error: Error, { seen }: DesignUpdate) => {
      // Forms show it beside what was typed.
      if (error instanceof ChangedMeanwhile) takeInDesign(client, projectId, seen.id, error.theirs);
      void invalidate(client, projectTagsKey(projectId), designKeys.detail(seen.id, projectId));
      void invalidateMappingQueries(client, projectId);
    },
  };
}

/** For forms, which keep what was typed, and have the user choose where a colleague has changed the same. */
export function useUpdateDesign(projectId: string) {
  const options = updateOptions(useQueryClient(), projectId);
  return useMutation({
    ...options,
    onError: (error, update) => {
      options.onError(error, update);
      showApiErrorModal(error);
    },
  });
}

/** For changes in place, which show everywhere at once, and whose input stands nowhere else. */
export function useChangeDesignInPlace(projectId: string) {
  const client = useQueryClient();
  const nameOf = (tagId: string) =>
    client.getQueryData<Design['tags']>(projectTagsKey(projectId))?.find(({ id }) => id === tagId)?.name ??
    '';
  return useKeptWrite({
    ...updateOptions(client, projectId),
    mutationKey: designChangesKey(projectId),
    what: ({ seen, change: { title, tagIds = [] } }) => {
      const before = tagIdsOf(seen);
      const changed = [...new Set([...before, ...tagIds])].filter(
        (id) => !(before.includes(id) && tagIds.includes(id)),
      );
      const names = changed.map(nameOf).join(', ');
      return title ?? `${seen.title} · ${translate('workspace.tags.label', '')}: ${names}`;
    },
    // Tags add up, so that each change of them stands by itself.
    choiceOf: choiceOfTitle,
    holdsText: true,
  });
}
