import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { designKeys } from '../designs/design-keys.ts';
import { createRecord } from '../writes/record-writes.ts';
import { type ShownChange, showChange, takeBackChange } from '../writes/shown-change.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { beginTreeWrite, endTreeWrite, refreshAfterWrite, treeWrite } from './hierarchy-writes.ts';
import { readOutAddition } from './read-out.ts';
import { storeLivingDesigns } from './store-living-designs.ts';
import { testCaseKeys } from './test-case-keys.ts';
import { buildOptimisticTestCase } from './test-case-patch.ts';
import type { TestCaseCreateInput, TestCaseDetail } from './test-case-records.ts';
import { addTestCase, getHierarchy, settlePlaceholder, testCaseViews } from './test-case-views.ts';

/** The input brings its idempotency key, so that a create that is sent again happens once. */
type Input = TestCaseCreateInput & { idempotencyKey: string };

type ShownCreation = ShownChange & { placeholderId: string };

/** A new test case shows in its place before it is stored, as a placeholder. */
const creation = (client: QueryClient) => ({
  mutationKey: testCaseKeys.writes,
  mutationFn: (input: Input) =>
    createRecord(client, treeWrite(input.projectId), () =>
      storeLivingDesigns(input.projectId, input, async (content) =>
        requireData((await apiService.createTestCase(content)).data),
      ),
    ),
  onMutate: async (input: Input) => {
    const { projectId } = input;
    await beginTreeWrite(client, projectId);
    const placeholder = buildOptimisticTestCase(input, getHierarchy(client, projectId));
    const stepDesignIds = new Set(input.steps?.flatMap((step) => step.designIds));
    const shown = showChange(client, testCaseViews(projectId), () =>
      addTestCase(client, placeholder, [...stepDesignIds]),
    );
    return { ...shown, placeholderId: placeholder.id };
  },
  onSuccess: (record: TestCaseDetail, { projectId }: Input, { placeholderId }: ShownCreation) => {
    settlePlaceholder(client, projectId, placeholderId, record);
    endTreeWrite(client, projectId, designKeys.all);
  },
  onError: (_error: Error, { projectId }: Input, shown: ShownCreation | undefined) => {
    takeBackChange(client, shown);
    refreshAfterWrite(client, projectId);
  },
});

/** For a form that keeps its text and says itself what went wrong. */
export const useCreateTestCase = () => useMutation(creation(useQueryClient()));

/**
 * For a title that stands nowhere else once it has been sent. Answers the new test case, or nothing when it couldn't be
 * stored, which the user has been told by then.
 */
export function useAddTestCase(projectId: string) {
  const { mutateAsync } = useKeptWrite({
    ...creation(useQueryClient()),
    what: ({ title }) => title,
    holdsText: true,
  });
  return async (testCaseSectionId: string | null, title: string) => {
    const input = { projectId, testCaseSectionId, title, idempotencyKey: crypto.randomUUID() };
    const added = await mutateAsync(input).catch(() => undefined);
    if (added) readOutAddition(title);
    return added;
  };
}
