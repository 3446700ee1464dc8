/*
 * Shows either one test case of a runner or the runner's overview. The overview loads one page of
 * records and hands it to RunnerOverviewTable, whose callbacks come back here to turn the page,
 * open a test case, start the picker or remove records. Page number, opened test case and picker
 * state are held here, since a removal or a saved pick has to change several of them together.
 * Whatever would replace an open panel goes through leaveForms first.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useReturnState } from '../../core/controls/focus/remembered-screens.tsx';
import { PageControl } from '../../core/controls/page-control.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { MilestoneTestcaseRecord, TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { useExchangeTestCases } from '../../core/data/test-records/exchange-test-cases.ts';
import { recordPageQuery } from '../../core/data/test-records/test-records.ts';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useKeptPlace } from '../../core/session/kept-work.ts';
import { milestonePath } from '../milestone-paths.ts';
import { RunnerTestCasePage } from '../records/runner-test-case-page.tsx';
import { RunnerTestCaseSidePanel } from '../records/runner-test-case-side-panel.tsx';
import { RunnerFrame } from '../runner-frame.tsx';
import { runnerTestCasePath, testPlanPath } from '../runner-paths.ts';
import { RunnerTestCasePickerModal } from '../test-case-picker/runner-test-case-picker-modal.tsx';
import type { RecordTestCase } from './found-records.ts';
import { RunnerManager } from './runner-manager.tsx';
import { RunnerOverviewTable } from './runner-overview-table.tsx';

type Props = {
  projectId: string;
  milestoneId: string;
  runnerId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  /**
   * Left out, it means that the overview may be edited.
   */
  readOnly?: boolean;
};

/**
 * Records asked for at a time: a runner with 120 of them fills pages of 50, 50 and 20.
 */
const pageSize = 50;

/** A runner, or the test case of it that the address names; a redirect to its page would break the way back. */
export function RunnerDetailPage({
  selectedTestCaseFromQuery: testCaseId = null,
  ...page
}: Props & { selectedTestCaseFromQuery?: string | null }) {
  // Tests for a truthy id, so an empty one in the address leads to the overview as well. Only one
  // of the two is mounted, so the overview's records query isn't in use while a test case has the
  // page.
  return testCaseId ? <RunnerTestCasePage {...page} testCaseId={testCaseId} /> : <RunnerOverview {...page} />;
}

/** A runner with its test cases: how far they are, who tests them and what they have come to. */
function RunnerOverview(props: Props) {
  const { projectId, milestoneId, runnerId, navigate, readOnly = false } = props;
  // Counts from 1, as the comparison with totalPages below expects.
  const [page, setPage] = useReturnState('page', 1);
  const [opened, setOpened] = useReturnState<RecordTestCase | undefined>('opened', undefined);
  // The runner's id is part of the key, so a picker left open for one runner doesn't open for
  // another.
  const [isPicking, setIsPicking] = useKeptPlace(`picker of ${runnerId}`, false);
  const leaveForms = useLeaveForms();
  const exchange = useExchangeTestCases(projectId, runnerId);
  // The previous page's records stay as placeholder while the next page loads. Without them
  // records would be undefined at each turn, and the table would be unmounted along with its
  // selection.
  const recordsQuery = useQuery({
    ...recordPageQuery({ projectId, testRunnerId: runnerId, page, size: pageSize }),
    placeholderData: keepPreviousData,
  });
  const { data: records } = recordsQuery;
  const { totalPages = 0 } = records?.pagination ?? {};
  // Removing records can leave the current page beyond the end: on page 3 with 2 pages left, this
  // goes to page 2. The check for more than zero matters, as totalPages is 0 before the first
  // answer and for an empty runner, and page 0 would be asked for. Once page equals totalPages the
  // condition is false, so setting state while drawing can't loop.
  if (totalPages > 0 && page > totalPages) setPage(totalPages);

  const openPage = ({ id }: Pick<RecordTestCase, 'id'>) =>
    navigate(runnerTestCasePath(projectId, milestoneId, runnerId, id));

  /** The test case may have been renamed since its panel was opened. */
  const titleOf = ({ id, title }: RecordTestCase) =>
    records?.data.find(({ testCaseId }) => testCaseId === id)?.testCase?.title ?? title;

  // Takes the plan as an argument because RunnerFrame hands it out only to its child function.
  // With nothing opened the result is undefined, and the table then leaves out its mark for a
  // panel.
  const panel = ({ platform }: TestPlan) =>
    opened && (
      <RunnerTestCaseSidePanel
        readOnly={readOnly}
        webExecutionEnabled={platform === 'WEB'}
        projectId={projectId}
        navigate={navigate}
        testRunnerId={runnerId}
        testCaseId={opened.id}
        testCaseTitle={titleOf(opened)}
        onClose={() => setOpened(undefined)}
        onOpenPage={() => openPage(opened)}
      />
    );

  // Resolves to false only when read-only. A failed exchange rejects instead, and
  // RunnerOverviewTable turns that into false, keeping its selection and dialog.
  async function remove(selected: readonly MilestoneTestcaseRecord[]): Promise<boolean> {
    if (readOnly) return false;
    // Awaited before the panel is touched, so a failed removal leaves it open.
    await exchange.mutateAsync({ removedRecordIds: selected.map(({ id }) => id) });
    // Recording something in its open panel would put the test case back into the runner.
    if (selected.some(({ testCaseId }) => testCaseId === opened?.id)) setOpened(undefined);
    return true;
  }

  // Until the first records arrive, a page control without a page count takes the table's place.
  // The picker stands outside that choice, so it stays mounted whether or not records have loaded.
  return (
    <RunnerFrame
      projectId={projectId}
      milestoneId={milestoneId}
      runnerId={runnerId}
      onBack={({ id }) => navigate(testPlanPath(projectId, milestoneId, id))}
      onLeave={() => navigate(milestonePath(projectId, milestoneId))}
      actions={({ runner }) => <RunnerManager runner={runner} readOnly={readOnly} />}
    >
      {({ plan }) => (
        <>
          <QueryStateView query={recordsQuery} message="common.error" />
          {!records && <PageControl totalPages={undefined} page={page} onChange={setPage} />}
          {records && (
            <RunnerOverviewTable
              readOnly={readOnly}
              projectId={projectId}
              runnerId={runnerId}
              records={records.data}
              statusCounts={records.statusCounts}
              total={records.total}
              page={page}
              totalPages={totalPages}
              onPageChange={setPage}
              activeTestCaseId={opened?.id}
              detailPanel={panel(plan)}
              onOpenPage={openPage}
              onOpenPanel={(testCase) => leaveForms(() => setOpened(testCase))}
              onEditTestcases={() => setIsPicking(true)}
              onDeleteSelected={remove}
              isDeleting={exchange.isPending}
            />
          )}
          <RunnerTestCasePickerModal
            opened={isPicking}
            readOnly={readOnly}
            projectId={projectId}
            runnerId={runnerId}
            onClose={() => setIsPicking(false)}
            onSaved={() => {
              // The saved pick may have changed what each page holds, so the list starts again at
              // page 1. Page and picker change at once, while closing the panel waits on
              // leaveForms.
              setPage(1);
              setIsPicking(false);
              leaveForms(() => setOpened(undefined));
            }}
          />
        </>
      )}
    </RunnerFrame>
  );
}
