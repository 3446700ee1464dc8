import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { dropReplacedWrites } from '../../errors/failed-writes.ts';
import { showRefusedChange } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { otherPending } from '../cached-views.ts';
import { designKeys } from '../designs/design-keys.ts';
import { milestoneKeys, testRecordKeys, testRunnerKeys } from '../milestones/milestone-keys.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { choiceOfTitle } from '../writes/choice-of-title.ts';
import { unansweredChanges } from '../writes/failed-changes.ts';
import { mergeEntries } from '../writes/rebase-change.ts';
import { type ShownChange, showChange, takeBackChange } from '../writes/shown-change.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { beginTreeWrite, endTreeWrite, refreshAfterWrite, treeWrite } from './hierarchy-writes.ts';
import { mergeSteps, withOwnSteps } from './merge-steps.ts';
import { storeLivingDesigns } from './store-living-designs.ts';
import { testCaseKeys } from './test-case-keys.ts';
import { applyTestCasePatch, stepDesignIdsOf } from './test-case-patch.ts';
import type { TestCase, TestCaseContent, TestCaseDetail } from './test-case-records.ts';
import {
  changeTestCase,
  getHierarchy,
  getMapping,
  settleTestCase,
  testCaseViews,
} from './test-case-views.ts';

/** The steps are seen only by whoever changes them. */
type SeenTestCase = Omit<TestCase, 'testCaseSection'> & Partial<Pick<TestCaseContent, 'steps'>>;
export type TestCaseChange = SeenChange<SeenTestCase, TestCaseContent>;

/** What a user has written of a stored test case, as a change names it. */
export const contentOfStored = ({ steps, ...testCase }: TestCaseDetail): TestCaseContent => ({
  ...testCase,
  steps: steps.map((step, displayOrder) => ({
    id: step.id,
    title: step.title || null,
    descriptionHTML: step.descriptionHTML || null,
    expectedResultHTML: step.expectedResultHTML || null,
    designIds: stepDesignIdsOf({ steps: [step] }),
    displayOrder,
  })),
});

function storeChange(
  client: QueryClient,
  projectId: string,
  { seen, change }: TestCaseChange,
  isSentOnce = false,
) {
  const { id } = seen;
  return changeSeenRecord(client, {
    ...treeWrite(projectId),
    recordId: id,
    seen,
    version: seen.updatedAt,
    change,
    isSentOnce,
    merges: {
      labels: mergeEntries,
      platform: mergeEntries,
      steps(steps) {
        const sent = unansweredChanges(client, id) as Partial<TestCaseContent>[];
        const seen = withOwnSteps(
          steps,
          sent.flatMap((content) => content.steps ?? []),
        );
        return mergeSteps({ ...steps, seen })?.map((step, displayOrder) => ({ ...step, displayOrder }));
      },
    },
    read: async () => {
      const newest = requireData((await apiService.fetchTestCase(id, projectId)).data);
      // A form over this test case has to show at once what somebody else has changed.
      client.setQueryData(testCaseKeys.detail(id, projectId), newest);
      return newest;
    },
    fieldsOf: contentOfStored,
    versionOf: ({ updatedAt }) => updatedAt,
    send: (fields, expectedUpdatedAt = seen.updatedAt) =>
      storeLivingDesigns(projectId, fields, async (content) =>
        requireData((await apiService.updateTestCase(id, { ...content, projectId, expectedUpdatedAt })).data),
      ),
  });
}

/** They name test cases by their titles. */
const resultsOfTestCases = [
  testRecordKeys.all,
  testRecordKeys.stepResults,
  testRunnerKeys.all,
  milestoneKeys.all,
];

/** A change shows in every view before it is stored. */
function update(client: QueryClient, projectId: string) {
  const show = ({ seen, change }: TestCaseChange) => {
    const sections =
      getHierarchy(client, projectId)?.sections ?? getMapping(client, projectId)?.testCaseSections ?? [];
    changeTestCase(client, projectId, seen.id, (entry) => applyTestCasePatch(entry, change, sections));
  };
  return {
    mutationKey: testCaseKeys.updates(projectId),
    mutationFn: (change: TestCaseChange) => storeChange(client, projectId, change),
    onMutate: async (change: TestCaseChange) => {
      const { id } = change.seen;
      await beginTreeWrite(
        client,
        projectId,
        testCaseKeys.detail(id, projectId),
        testCaseKeys.lists(projectId),
      );
      return showChange(client, testCaseViews(projectId, id), () => show(change));
    },
    onSuccess: (record: TestCaseDetail, change: TestCaseChange) => {
      dropReplacedWrites(choiceOfTitle(change));
      settleTestCase(client, projectId, record, 'testCaseSectionId' in change.change);
      // The answer has just covered those that aren't stored yet.
      otherPending(client, testCaseKeys.updates(projectId), change).forEach(show);
      endTreeWrite(client, projectId, designKeys.all, ...resultsOfTestCases);
    },
    onError: (_error: unknown, { seen }: TestCaseChange, shown: ShownChange | undefined) => {
      takeBackChange(client, shown);
      refreshAfterWrite(client, projectId, testCaseKeys.detail(seen.id, projectId), ...resultsOfTestCases);
    },
  };
}

/** For a form that keeps its text and says itself what went wrong. */
export const useUpdateTestCase = (projectId: string) => useMutation(update(useQueryClient(), projectId));

/** For a title that stands nowhere else once it has been sent. */
export function useRenameTestCase(projectId: string) {
  const { mutate } = useKeptWrite({
    ...update(useQueryClient(), projectId),
    what: ({ change }) => change.title ?? '',
    choiceOf: choiceOfTitle,
    holdsText: true,
  });
  return (seen: TestCase, title: string) => mutate({ seen, change: { title } });
}

/** A move that somebody else has outdated isn't sent again: the user may want another one now. */
export function useMoveTestCaseToSection(projectId: string) {
  const client = useQueryClient();
  const options = update(client, projectId);
  const { mutate } = useMutation({
    ...options,
    mutationFn: (move: TestCaseChange) => storeChange(client, projectId, move, true),
    onError: (error, move, shown) => {
      options.onError(error, move, shown);
      showRefusedChange(error, move.seen.title);
    },
  });
  return (seen: TestCase, testCaseSectionId: string | null) =>
    mutate({ seen, change: { testCaseSectionId } });
}
