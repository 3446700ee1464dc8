/*
 * Decides between a notice, the test case, a failure and a loader, in that order, from the id and
 * the state of one query.
 */
import { Alert, Center, Loader } from '@mantine/core';
import { accessRefusal, useFlowChartSnapshotTestCase } from '../../core/data/designs/flow-chart-snapshots.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ArchiveFailure } from './archive-failure.tsx';
import { ArchivedTestCaseDetail } from './archived-test-case-detail.tsx';

type Props = {
  projectId: string;
  snapshotId: string;
  /** Null when the design that is open does not hold it. */
  testCaseId: string | null;
  enabled: boolean;
  onBack: () => void;
};

/** One archived test case, or why it can't be shown. */
export function ArchivedTestCaseView({ projectId, snapshotId, testCaseId, enabled, onBack }: Props) {
  const { t } = useTranslation();
  // Called before the check for null, as hooks must run in the same order on every render.
  const query = useFlowChartSnapshotTestCase(projectId, snapshotId, testCaseId, enabled);
  if (!testCaseId)
    return (
      <Alert role="alert" color="red">
        {t('flowChart.testCaseSnapshotNotFound')}
      </Alert>
    );
  // Data from an earlier answer is not shown once access is refused; after other errors it stays
  // in view.
  if (query.data && !accessRefusal(query.error)) {
    return <ArchivedTestCaseDetail testCase={query.data} onBack={onBack} />;
  }
  // failureReason is set from the first failed try, while error waits for the last retry.
  if (query.failureReason) {
    return (
      <ArchiveFailure query={query} wayOut={{ label: t('flowChart.backToNodeDetail'), onLeave: onBack }} />
    );
  }
  return (
    <Center mih={200}>
      <Loader size="sm" aria-label={t('common.loading')} />
    </Center>
  );
}
