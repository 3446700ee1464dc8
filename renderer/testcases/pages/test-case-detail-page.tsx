import { useEffect } from 'react';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import {
  useDeleteTestCase,
  useTestCase,
  useTestCaseEditorSnapshot,
} from '../../core/data/test-cases/test-cases.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TestCaseDetailView } from '../detail/test-case-detail-view.tsx';
import { lastTestCase } from '../last-test-case.ts';
import { testCasePath, testCasesPath } from '../test-case-paths.ts';
import { DetailLoader } from './detail-content.tsx';
import { LoadFailure } from './load-failure.tsx';
import './test-case-pages.css';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import type { TestCaseRun } from './test-case-run.ts';

export type TestCaseDetailPageProps = TestCaseRun & {
  projectId: string;
  testCaseId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  readOnly?: boolean;
  /** Without it editing navigates to the test case's edit path. */
  onEditTestCase?: (testCase: TestCase) => unknown;
  /** Without it the page asks, deletes and returns to the list itself. */
  onDeleteTestCase?: (testCase: TestCase) => void;
};

/** One test case on a page of its own. */
export function TestCaseDetailPage(props: TestCaseDetailPageProps) {
  const { projectId, testCaseId, navigate, onRunTestCase, readOnly = false } = props;
  const query = useTestCase(testCaseId, projectId);
  const testCase = query.data;
  useEffect(() => {
    lastTestCase.id = testCaseId;
  }, [testCaseId]);
  const [deleteTestCase, isDeleting] = useDeletion(props);
  const edit = props.onEditTestCase ?? (({ id }) => navigate(`${testCasePath(projectId, id)}/edit`));
  const remove = props.onDeleteTestCase ?? deleteTestCase;

  if (!testCase) {
    if (!query.failureReason) return <DetailLoader />;
    return <LoadFailure message="testcases.detail.loadError" query={query} />;
  }
  return (
    <div className="vostrel-testcase-pages__detail">
      <TestCaseDetailView
        testCase={testCase}
        showCode
        readOnly={readOnly}
        onNavigate={navigate}
        onBack={() => navigate(testCasesPath(projectId))}
        onEdit={readOnly ? undefined : () => edit(testCase)}
        onDelete={readOnly ? undefined : () => remove(testCase)}
        isDeleting={isDeleting}
        onRun={onRunTestCase && (() => onRunTestCase(testCase))}
        runDisabled={props.runDisabled}
        runDeviceLabel={props.runDeviceLabel}
      />
    </div>
  );
}

/** A deletion names the version of the project's tree, which is therefore kept at hand. */
function useDeletion({ projectId, navigate }: TestCaseDetailPageProps) {
  const { t } = useTranslation();
  const confirmDelete = useConfirm();
  const { mutate, isPending } = useDeleteTestCase(projectId);
  const hierarchy = useTestCaseEditorSnapshot(projectId);

  async function remove(id: string): Promise<void> {
    const snapshot = hierarchy.data ?? (await hierarchy.refetch()).data;
    if (!snapshot) return;
    mutate(
      { id, expectedVersion: snapshot.snapshotVersion },
      { onSuccess: () => navigate(testCasesPath(projectId)) },
    );
  }
  const ask = ({ id, title }: TestCase) =>
    confirmDelete({
      title: t('testcases.delete.title'),
      message: t('testcases.delete.confirm', { title }),
      onConfirm: () => void remove(id),
    });
  return [ask, isPending] as const;
}
