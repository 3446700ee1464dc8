import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { showRefusedChange } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { changeRecord, editViews, invalidate, otherPending } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { Paged } from '../paged.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { choiceOfTitle } from '../writes/choice-of-title.ts';
import { type ShownChange, showChange, takeBackChange } from '../writes/shown-change.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { beginTreeWrite, endTreeWrite, readAfterFailure, treeWrite } from './hierarchy-writes.ts';
import { testCaseSectionKeys } from './test-case-keys.ts';
import type { TestCaseSection } from './test-case-records.ts';
import { fetchTestCaseSection, updateTestCaseSection } from './test-case-sections.ts';
import { editSections, settleSection, testCaseViews } from './test-case-views.ts';

type Fields = Pick<TestCaseSection, 'title' | 'description' | 'parentSectionId'>;
type SectionChange = SeenChange<TestCaseSection, Fields>;

function storeChange(client: QueryClient, projectId: string, { seen, change }: SectionChange) {
  const { id, updatedAt } = seen;
  return changeSeenRecord(client, {
    ...treeWrite(projectId),
    recordId: id,
    seen,
    version: updatedAt,
    change,
    isSentOnce: 'parentSectionId' in change,
    read: async () => requireData((await fetchTestCaseSection(id, projectId)).data),
    fieldsOf: (section) => section,
    versionOf: (section) => section.updatedAt,
    send: async (fields, expectedUpdatedAt = updatedAt) =>
      requireData((await updateTestCaseSection(id, { ...fields, projectId, expectedUpdatedAt })).data),
  });
}

/** A change shows in every view before it is stored. */
function update(client: QueryClient, projectId: string) {
  const lists = testCaseSectionKeys.lists(projectId);
  const show = ({ seen, change }: SectionChange) => {
    const edit = (sections: TestCaseSection[]) =>
      changeRecord(sections, seen.id, (section) => ({ ...section, ...change }));
    editSections(client, projectId, edit);
    editViews<Paged<TestCaseSection>>(client, lists, (page) => ({ ...page, data: edit(page.data) }));
  };
  return {
    mutationKey: testCaseSectionKeys.updates(projectId),
    mutationFn: (change: SectionChange) => storeChange(client, projectId, change),
    onMutate: async (change: SectionChange) => {
      await beginTreeWrite(client, projectId, lists);
      return showChange(client, [...testCaseViews(projectId), lists], () => show(change));
    },
    onSuccess: (section: TestCaseSection, change: SectionChange) => {
      settleSection(client, projectId, section, 'parentSectionId' in change.change);
      otherPending(client, testCaseSectionKeys.updates(projectId), change).forEach(show);
      endTreeWrite(client, projectId, testCaseSectionKeys.anyDetail(section.id));
      // Runners list their test cases under the names of their sections.
      if (change.change.title !== undefined) void invalidate(client, testRecordKeys.all);
    },
    onError: (error: unknown, _change: SectionChange, shown: ShownChange | undefined) => {
      takeBackChange(client, shown);
      return readAfterFailure(client, projectId, error);
    },
  };
}

/** Gives a section another colour or parent. */
export function useUpdateTestCaseSection(projectId: string) {
  const options = update(useQueryClient(), projectId);
  return useMutation({
    ...options,
    onError: (error, change, shown) => {
      showRefusedChange(error, change.seen.title);
      return options.onError(error, change, shown);
    },
  });
}

/** For a title that stands nowhere else once it has been sent. */
export function useRenameTestCaseSection(projectId: string) {
  const { mutate } = useKeptWrite({
    ...update(useQueryClient(), projectId),
    what: ({ change }) => change.title ?? '',
    choiceOf: choiceOfTitle,
    holdsText: true,
  });
  return (seen: TestCaseSection, title: string) => mutate({ seen, change: { title } });
}
