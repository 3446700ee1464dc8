import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { useAddTestCase } from '../../core/data/test-cases/add-test-case.ts';
import { useMoveTestCaseToSection, useRenameTestCase } from '../../core/data/test-cases/change-test-case.ts';
import type { TestCase, TestCaseHierarchySnapshot } from '../../core/data/test-cases/test-case-records.ts';
import { useDeleteTestCase, useMoveTestCase } from '../../core/data/test-cases/test-cases.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { TestCaseReorder } from '../tree/tree-actions.ts';

/** What the page changes about test cases. The mutations show their own failures. */
export function useTestCaseActions(projectId: string, snapshot: TestCaseHierarchySnapshot | undefined) {
  const { t } = useTranslation();
  const confirmDelete = useConfirm();
  const moveInto = useMoveTestCaseToSection(projectId);
  const remove = useDeleteTestCase(projectId);
  const move = useMoveTestCase(projectId);

  return {
    /** The test case whose deletion the service has not confirmed yet. */
    deletingId: remove.isPending ? remove.variables.id : undefined,

    add: useAddTestCase(projectId),

    rename: useRenameTestCase(projectId),

    moveToSection(id: string, sectionId: string | null) {
      const testCase = snapshot?.testCases.find((candidate) => candidate.id === id);
      if (testCase) moveInto(testCase, sectionId);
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
