/*
 * Shows the project's run history and, below it, the card of the run that is followed. The data
 * comes from the panel's state, and nothing is fetched here directly. For the card it binds the
 * panel's actions to that one run, and finds readable names for the test case and device. While no
 * run is there, a state view takes the card's place and tells whether it is loading, failed or
 * empty.
 */
import { Text } from '@mantine/core';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { writeToClipboard } from '../../../core/controls/write-to-clipboard.ts';
import type { MobileRun } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { runPageUrl } from '../../../core/data/mobile-runs/run-page-url.ts';
import { readSnapshot } from '../../../core/data/mobile-runs/test-case-snapshot.ts';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { canStartWorker } from '../../devices/connection/can-start-worker.ts';
import type { RunPanelProps } from '../run-panel-props.ts';
import type { RunPanelState } from '../use-run-panel.ts';
import type { RunOrders } from './run-actions.tsx';
import { RunCard } from './run-card.tsx';
import { RunHistory } from './run-history.tsx';

type Props = Pick<RunPanelProps, 'isActive'> & { panel: RunPanelState };

/** The project's runs, and the one that is followed. */
export function FollowedRun({ isActive, panel }: Props) {
  const isOnline = useOnlineStatus();
  const { t, language } = useTranslation();
  const { preparation, run, runId, work, orders } = panel;
  const { choice, offers, reads, runs, worker, device } = preparation;
  // Covers both reads, the followed run and the list, so either one can raise the message below.
  const failure = useStandingFailure(runs.run, runs.runs);

  // Binds the panel's orders to the run on show. The worker can be started only if the panel has
  // no refusal, the worker's state allows it, and the run is meant for the device that is chosen
  // now; a run queued for another device keeps the button disabled.
  const ordersFor = (followed: MobileRun): RunOrders => ({
    retryRefusal: panel.refuseRetry(followed),
    onRetry: () => void orders.retry(followed),
    canStartWorker:
      !panel.refusal && canStartWorker(worker.state.data) && followed.targetDeviceId === device?.value,
    submitted: work.submitted,
    onStartWorker: () => void orders.startWorker(),
    // Goes through the shared work record, so that a failure to cancel appears at the top of the
    // panel.
    onCancel: () => void work.run(() => runs.cancel.mutateAsync(followed.id)),
    onRefresh: () => void runs.refresh(),
    // Returns its promise, unlike the others, because the share button waits for it to learn
    // whether the link was copied.
    onShare: () => work.run(async () => writeToClipboard(await runPageUrl(followed.projectId, followed.id))),
  });

  // Both are undefined without a run. The test case is looked up in the loaded list first, and in
  // the snapshot kept with the scenario version if the list doesn't have it.
  const { versionNumber, testCaseId } = run?.scenarioVersion ?? {};
  const testCase =
    offers.testCases.find(({ id }) => id === testCaseId) ??
    readSnapshot(run?.scenarioVersion.sourceTestCaseSnapshot);
  // Undefined until the devices are loaded, or if the run's device isn't among them; the card then
  // gets no device name.
  const target = runs.devices.data?.find(({ id }) => id === run?.targetDeviceId);
  // Empty needs both no chosen run and a loaded list of length 0, so a list still loading isn't
  // called empty. The card's key is the run's id, so state inside it starts afresh with another
  // run.
  return (
    <section className="vostrel-desktop-exec__followed">
      <RunHistory
        projectId={choice.projectId}
        runs={runs.runs.data}
        value={runId}
        onChange={panel.selectRun}
        disabled={!isOnline || work.isSubmitting}
      />
      {run ? (
        // Keeps its line even without a text, so that an occasional failure moves nothing.
        <Text size="xs" c="red" role="status" className="vostrel-desktop-exec__run-failure">
          {Boolean(failure) && describeApiError(failure, language).message}
        </Text>
      ) : (
        <WorkspaceStateView
          loading={[runs.run, runs.runs].some(isFirstLoading)}
          error={failure}
          empty={runId === '' && runs.runs.data?.length === 0}
          retry={isOnline ? () => void runs.refresh() : undefined}
          centered={false}
        />
      )}
      {run && (
        <RunCard
          key={run.id}
          isSought={run.id === panel.soughtRunId}
          run={run}
          title={[testCase?.title ?? t('desktopRun.testCase'), versionNumber && `v${versionNumber}`]
            .filter(Boolean)
            .join(' · ')}
          device={target?.model ?? target?.deviceKey}
          members={reads.members.data}
          attemptId={panel.attemptId}
          onAttemptChange={panel.setAttemptId}
          orders={ordersFor(run)}
          worker={worker.state.data}
          isActive={isActive}
          canAnalyse={isActive && reads.canWrite}
        />
      )}
    </section>
  );
}
