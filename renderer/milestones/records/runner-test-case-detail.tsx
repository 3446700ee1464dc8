/*
 * Joins the source of a test case with what one runner has recorded about it: settings, web runs,
 * step results and memos. The test case and its record are looked up separately, and only a
 * missing test case holds back the whole view. The settings wait for the look-up to answer, while
 * the web panel also needs a stored record, whose id it works with.
 */
import { Alert, Center, Text } from '@mantine/core';
import { WebExecutionPanel } from '../../automation/web-runs/panel/web-execution-panel.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useTestCase } from '../../core/data/test-cases/test-cases.ts';
import { recordLookup } from '../../core/data/test-records/record-place.ts';
import { useMilestoneRecords } from '../../core/data/test-records/test-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RecordSettings } from './record-settings.tsx';
import { SourceTestCase } from './source-test-case.tsx';
import './test-record.css';
import { TestRecordEditor } from './test-record-editor.tsx';
import { useRemovedRecord } from './use-removed-record.ts';

export type RunnerTestCaseDetailProps = {
  readOnly?: boolean;
  /** The plan tests a web site, which this computer's browser can do. */
  webExecutionEnabled?: boolean;
  projectId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  testRunnerId: string;
  /** Empty when none is selected. */
  testCaseId: string;
};

/** A test case as one runner tests it: what it says, and everything that is recorded about it. */
export function RunnerTestCaseDetail(props: RunnerTestCaseDetailProps) {
  const { readOnly = false, webExecutionEnabled = false } = props;
  const { projectId, navigate, testRunnerId, testCaseId } = props;
  const { t } = useTranslation();
  const place = { projectId, testRunnerId, testCaseId };
  const lookup = useMilestoneRecords(recordLookup(place));
  const query = useTestCase(testCaseId, projectId);
  const testCase = query.data;
  // Undefined in two cases: the look-up hasn't answered, or it answered with an empty list.
  // Checking lookup.data tells them apart, so the settings can be shown before a first record
  // exists.
  const record = lookup.data?.data[0];
  // Locks the settings, the web runs and the editor below, while the source test case heeds
  // readOnly alone.
  const isGone = useRemovedRecord(place);

  if (!testCase)
    return (
      <Center className="vostrel-test-record__placeholder">
        {testCaseId ? <QueryStateView query={query} /> : <Text>{t('milestones.selectTestcase')}</Text>}
      </Center>
    );
  // The key mounts everything anew for another test case. Without it, a memo being written for one
  // could stay in the field of the next, as the editor keeps its text in its own state.
  return (
    <div key={testCaseId} className="vostrel-test-record">
      <SourceTestCase testCase={testCase} readOnly={readOnly} navigate={navigate} />
      {isGone && (
        <Alert role="alert" color="orange">
          {t('testRunners.testCaseGone')}
        </Alert>
      )}
      {lookup.data && (
        <RecordSettings
          place={place}
          record={record}
          testCaseTitle={testCase.title}
          readOnly={readOnly || isGone}
        />
      )}
      {webExecutionEnabled && record && (
        <WebExecutionPanel
          key={record.id}
          projectId={projectId}
          recordId={record.id}
          readOnly={readOnly || isGone}
          navigate={navigate}
        />
      )}
      <TestRecordEditor
        readOnly={readOnly || isGone}
        navigate={navigate}
        testRunnerId={testRunnerId}
        testCaseId={testCaseId}
        testCase={testCase}
      />
    </div>
  );
}
