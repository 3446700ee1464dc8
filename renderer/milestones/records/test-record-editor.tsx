import { Divider, Paper, Text } from '@mantine/core';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import { recordLookup } from '../../core/data/test-records/record-place.ts';
import { useMilestoneRecords } from '../../core/data/test-records/test-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MemoThread } from './memo-thread.tsx';
import { StepResults } from './step-results.tsx';
import './test-record.css';

type Props = {
  readOnly?: boolean;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  testRunnerId: string;
  testCaseId: string;
  testCase: TestCaseDetail;
};

/** Step results and memos of one test case in one runner. To be mounted afresh for another test case. */
export function TestRecordEditor({ readOnly = false, navigate, testRunnerId, testCaseId, testCase }: Props) {
  const { t } = useTranslation();
  const { projectId } = testCase;
  const place = { projectId, testRunnerId, testCaseId };
  const lookup = useMilestoneRecords(recordLookup(place));

  // Nothing can be recorded before the look-up has answered, as that could overwrite a stored record.
  if (!lookup.data)
    return (
      <Paper withBorder p="md">
        {lookup.failureReason ? <QueryStateView query={lookup} /> : <Text>{t('common.loading')}</Text>}
      </Paper>
    );
  const shared = { place, record: lookup.data.data[0], readOnly, navigate };
  return (
    <div className="vostrel-test-record">
      <StepResults {...shared} testCase={testCase} />
      <Divider variant="dashed" />
      <MemoThread {...shared} />
    </div>
  );
}
