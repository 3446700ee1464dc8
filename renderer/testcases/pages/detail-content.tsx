import { Center, Loader } from '@mantine/core';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTestCase } from '../../core/data/test-cases/test-cases.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { TestCaseDetailView } from '../detail/test-case-detail-view.tsx';
import { LoadFailure } from './load-failure.tsx';

export type DetailContentProps = {
  projectId: string;
  onClose: () => void;
  /** Receives an in-app path. */
  onNavigate: (path: string) => void;
  /** What can be done with the test case; an action that isn't given isn't offered. */
  onRun?: (testCase: TestCase) => void;
  runDisabled?: boolean;
  runDeviceLabel?: string;
  onEdit?: (testCase: TestCase) => unknown;
  onDelete?: (testCase: TestCase) => void;
  isDeleting?: boolean;
};

type Props = DetailContentProps & {
  testCaseId: string;
  /** The frame around it has a title and a way out. */
  hideBack?: boolean;
  /** Keeps the content back while the frame around it still moves. */
  isWaiting?: boolean;
};

export function DetailContent(props: Props) {
  const { projectId, testCaseId, hideBack, isWaiting = false, onClose, onNavigate } = props;
  const query = useTestCase(testCaseId, projectId);
  const { data: testCase, failureReason } = query;
  const bind = <Result,>(action: ((testCase: TestCase) => Result) | undefined) =>
    action && testCase && (() => action(testCase));

  if (failureReason && !testCase) {
    return <LoadFailure message="testcases.detail.loadError" query={query} onClose={onClose} />;
  }
  if (!testCase || isWaiting) return <DetailLoader />;
  return (
    <TestCaseDetailView
      testCase={testCase}
      showCode
      hideBack={hideBack}
      onBack={onClose}
      onNavigate={onNavigate}
      onRun={bind(props.onRun)}
      runDisabled={props.runDisabled}
      runDeviceLabel={props.runDeviceLabel}
      onEdit={bind(props.onEdit)}
      onDelete={bind(props.onDelete)}
      isDeleting={props.isDeleting}
    />
  );
}

export function DetailLoader() {
  const { t } = useTranslation();
  return (
    <Center mih={200} aria-busy="true">
      <Loader size="sm" aria-label={t('common.loading')} />
    </Center>
  );
}
