import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { invalidate } from '../cached-views.ts';
import { deleteFile } from '../files/file-uploads.ts';
import { api } from '../service-calls.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { DesignGraphVersion, MappingVersion } from '../version-tokens.ts';
import { isSameValue } from '../writes/same-value.ts';
import { designKeys, projectTagsKey } from './design-keys.ts';
import { invalidateMappingQueries, type MappingSnapshot, writeMapping } from './mapping.ts';
import { removeDesigns } from './take-in-design.ts';

export type DesignDeleteImpact = {
  impact: { rules: number; testCases: number; testCaseSteps: number; connections: number };
  designGraphVersion: DesignGraphVersion;
};

export type BulkDesignRequest = {
  designIds: string[];
  expectedVersion: MappingVersion;
  expectedDesignGraphVersion: DesignGraphVersion;
};

/** Only tells what a deletion would touch; the deletion itself has the same path. */
export const fetchDesignDeleteImpact = (projectId: string, designIds: string[]) =>
  api.post<DesignDeleteImpact | undefined>('/designs/bulk-delete', { projectId, designIds });

export const bulkDeleteDesigns = (body: BulkDesignRequest & { projectId: string }) =>
  api.delete<{ deletedCount: number } | undefined>('/designs/bulk-delete', undefined, body);

export const bulkRemoveDesignImages = (body: BulkDesignRequest & { projectId: string }) =>
  api.delete<{ clearedCount: number; detachedImageKeys: string[] } | undefined>(
    '/designs/bulk-images',
    undefined,
    body,
  );

export function useDesignDeleteImpact(projectId: string) {
  return useMutation({
    mutationFn: async (designIds: string[]) =>
      requireReply(
        (await fetchDesignDeleteImpact(projectId, designIds)).data,
        'Design delete impact is empty',
      ),
    onError: showApiErrorModal,
  });
}

/** What the user has confirmed, with all that goes with the designs. */
export type DesignDeletion = BulkDesignRequest & Pick<DesignDeleteImpact, 'impact'>;

const writeDesigns = <Reply>(
  client: QueryClient,
  projectId: string,
  { impact, ...request }: DesignDeletion,
  send: (body: BulkDesignRequest & { projectId: string }) => Promise<Reply>,
) =>
  writeMapping(
    client,
    projectId,
    request.expectedVersion,
    // Test cases lose nothing but their link, which the user has to have seen.
    ({ designs, testCases }: MappingSnapshot) => {
      const isConcerned = (id: string) => request.designIds.includes(id);
      const linked = testCases.filter(
        (one) => one.designIds.some(isConcerned) || one.stepDesignIds.some(isConcerned),
      );
      return [
        ...designs.filter(({ id }) => isConcerned(id)),
        ...linked.map(({ id }) => ({ id: `link ${id}`, updatedAt: '' })),
      ];
    },
    async (expectedVersion) => {
      const body = { ...request, projectId, expectedVersion };
      if (expectedVersion !== request.expectedVersion) {
        const now = (await fetchDesignDeleteImpact(projectId, request.designIds)).data;
        if (now && isSameValue(now.impact, impact)) body.expectedDesignGraphVersion = now.designGraphVersion;
      }
      return send(body);
    },
  );

export function useBulkDeleteDesigns(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (request: DesignDeletion) =>
      requireReply(
        (await writeDesigns(client, projectId, request, bulkDeleteDesigns)).data,
        'Bulk Design delete result is empty',
      ),
    onSuccess: (_deletion, { designIds }) => {
      removeDesigns(client, projectId, designIds);
      // Nothing tells what has become of the rules, test cases and steps that were linked to them.
      void invalidate(
        client,
        projectTagsKey(projectId),
        designKeys.all,
        testCaseKeys.all,
        testCaseKeys.details,
      );
      void invalidateMappingQueries(client, projectId);
    },
    onError: showApiErrorModal,
  });
}

/** Takes the images off designs and deletes the files that no design needs any more. */
export function useBulkRemoveDesignImages(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (request: DesignDeletion) => {
      const removal = requireReply(
        (await writeDesigns(client, projectId, request, bulkRemoveDesignImages)).data,
        'Bulk Design image removal result is empty',
      );
      // A file that stays behind harms nobody; the service clears it away.
      await Promise.allSettled(removal.detachedImageKeys.map(deleteFile));
      return removal;
    },
    onSuccess: () => {
      void invalidate(client, projectTagsKey(projectId), designKeys.all);
      void invalidateMappingQueries(client, projectId);
    },
    onError: showApiErrorModal,
  });
}

function requireReply<Data>(data: Data | null | undefined, message: string): Data {
  if (!data) throw new Error(message);
  return data;
}
