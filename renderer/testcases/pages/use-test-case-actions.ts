import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import type { TestCase, TestCaseHierarchySnapshot } from '../../core/data/test-cases/test-case-records.ts';
import {
  useCreateTestCase,
  useDeleteTestCase,
  useMoveTestCase,
  useUpdateTestCase,
} from '../../core/data/test-cases/test-cases.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { TestCaseReorder } from '../tree/tree-actions.ts';

/** What the page changes about test cases. The mutations show their own failures. */
export function useTestCaseActions(projectId: string, snapshot: TestCaseHierarchySnapshot | undefined) {
  const { t } = useTranslation();
  const confirmDelete = useConfirm();
  const create = useCreateTestCase();
  const update = useUpdateTestCase(projectId);
  const remove = useDeleteTestCase(projectId);
  const move = useMoveTestCase(projectId);

  return {
    /** The test case whose deletion the service has not confirmed yet. */
    deletingId: remove.isPending ? remove.variables.id : undefined,

    add: (testCaseSectionId: string | null, title: string) =>
      create.mutateAsync({ projectId, testCaseSectionId, title }),

    rename: ({ id, updatedAt }: TestCase, title: string) =>
      update.mutateAsync({ id, payload: { title, expectedUpdatedAt: updatedAt } }),

    moveToSection(id: string, testCaseSectionId: string | null) {
      const testCase = snapshot?.testCases.find((candidate) => candidate.id === id);
      if (testCase) {
        update.mutate({ id, payload: { testCaseSectionId, expectedUpdatedAt: testCase.updatedAt } });
      }
    },

    reorder(reorder: TestCaseReorder) {
      if (snapshot) move.mutate({ projectId, ...reorder, expectedVersion: snapshot.snapshotVersion });
    },

    askToDelete({ id, title }: TestCase) {
      confirmDelete({
        title: t('testcases.delete.title'),
        message: t('testcases.delete.confirm', { title }),
        onConfirm: () => snapshot && remove.mutate({ id, expectedVersion: snapshot.snapshotVersion }),
      });
    },
  };
}
