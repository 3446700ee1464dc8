import { Button, Group, Stack, Text } from '@mantine/core';
import { type FormEvent, useCallback, useRef, useState } from 'react';
import { executionTargetFor } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { usePassedFocus } from '../../core/controls/focus/use-passed-focus.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { AgentDevice } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useProject } from '../../core/data/projects/projects.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { ActiveWorkerNotice } from '../devices/connection/active-worker-notice.tsx';
import { deviceFailureKey, explainDeviceFailure } from '../devices/explain-device-failure.ts';
import { DesktopDeviceSelect } from '../devices/select/desktop-device-select.tsx';
import { BatchConcerns } from './batch-concerns.tsx';
import { BatchItemCard } from './batch-item-card.tsx';
import { BatchOutcome } from './batch-outcome.tsx';
import { BatchState } from './batch-state.tsx';
import './runner-batch.css';
import { useDevices } from '../../core/data/computer/use-devices.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { BatchItemFailure } from './run-runner-batch.ts';
import { useBatchDevices } from './use-batch-devices.ts';
import { useFadingDialog } from './use-fading-dialog.ts';
import { useResultLink } from './use-result-link.ts';
import { useRunnerBatch } from './use-runner-batch.ts';

type Props = {
  projectId: string;
  runner: { id: string; name: string };
  platform: AgentDevice['platform'];
  onOpenRun: (runId: string) => void;
  onClose: () => void;
};

/** Runs all records of a runner on one device, one after another. It can't be closed until the last one is over. */
export function RunnerBatchModal({ projectId, runner, platform, onOpenRun, onClose }: Props) {
  const isOnline = useOnlineStatus();
  const { devices } = useDevices();
  const { t } = useTranslation();
  const { close, dialog } = useFadingDialog(onClose);
  const batch = useRunnerBatch(projectId, runner.id, platform);
  // Not refreshed while the batch runs: its device is busy then, and would disappear from the list.
  const isChoosing = isOnline && !batch.isStarted;
  const computer = useBatchDevices({ projectId, platform, enabled: isChoosing });
  const project = useProject(projectId);
  const link = useResultLink(projectId);
  const [deviceId, setDeviceId] = useState<string | null>(null);
  const [versions, setVersions] = useState<Readonly<Record<string, string>>>({});
  const chooseVersion = useCallback(
    (recordId: string, versionId: string) => setVersions((known) => ({ ...known, [recordId]: versionId })),
    [],
  );

  const { prepared, execution, isStarted, progress } = batch;
  const plan = prepared.data ?? [];
  const isRunning = execution.isPending;
  const failedItem = execution.error instanceof BatchItemFailure ? execution.error : undefined;
  const isWorkerElsewhere = !isStarted && deviceFailureKey(execution.error) === 'desktopRun.workerBusy';
  const startButton = useRef<HTMLButtonElement>(null);
  usePassedFocus(isWorkerElsewhere, () => startButton.current?.focus());
  const hasTarget = project.data ? executionTargetFor(project.data, platform) !== null : undefined;
  const option = computer.offers.find(({ value }) => value === deviceId);
  /** The device that the batch runs on; as it is busy, it isn't offered any more. */
  const [taken, setTaken] = useState<typeof option>();
  const device = option && devices.find((local) => local.deviceId === option.deviceId);
  const items = plan.flatMap(({ record, versions: eligible }) => {
    const version = eligible.find(({ id }) => id === versions[record.id]);
    const { id: recordId, testCaseId, testCase } = record;
    return version
      ? [{ recordId, testCaseId, title: testCase?.title ?? testCaseId, versionId: version.id }]
      : [];
  });
  const isReady =
    isChoosing &&
    hasTarget === true &&
    !project.isError &&
    computer.servesProject &&
    !computer.known.isError &&
    prepared.isSuccess &&
    !prepared.isFetching &&
    plan.length > 0 &&
    items.length === plan.length;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isReady || !option || !device) return;
    setTaken(option);
    batch.start({ items, deviceId: option.value, device });
  };

  return (
    <AppModal
      {...dialog}
      title={t('runnerBatch.title', { name: runner.name })}
      size="lg"
      // Escape and a click outside must not close a running batch either: only "Stop" ends it.
      onClose={() => !isRunning && close()}
      withCloseButton={!isRunning}
    >
      <form noValidate onSubmit={submit}>
        <Stack>
          <Text size="sm">{t('runnerBatch.description')}</Text>
          <BatchState batch={batch} computer={computer} />
          {hasTarget === false && (
            <Text size="sm" c="red">
              {t('executionTargets.missing')}
            </Text>
          )}
          {isChoosing && computer.known.isSuccess && computer.offers.length === 0 && (
            <Text size="sm">{t('desktopRun.noDevice')}</Text>
          )}
          <DesktopDeviceSelect
            contextKey={`${projectId}:${runner.id}:${platform}`}
            platform={platform === 'IOS' ? 'ios' : 'android'}
            label={t('desktopRun.device')}
            data={isStarted && taken ? [taken] : computer.offers}
            value={deviceId}
            onChange={setDeviceId}
            onPrepared={computer.findStarted}
            disabled={!isChoosing}
          />
          {prepared.isSuccess && plan.length === 0 && <Text size="sm">{t('runnerBatch.empty')}</Text>}
          <ol className="vostrel-desktop-runner-batch__items">
            {plan.map((entry, index) => {
              const item = progress.get(entry.record.id);
              return (
                <BatchItemCard
                  key={entry.record.id}
                  position={index + 1}
                  entry={entry}
                  versionId={versions[entry.record.id]}
                  onVersionChange={chooseVersion}
                  isLocked={!isChoosing}
                  progress={item}
                  hasEnded={isStarted && !isRunning}
                  isCopied={item?.runId !== undefined && item.runId === link.copiedRunId}
                  onCopyLink={link.copy}
                  onOpenRun={onOpenRun}
                />
              );
            })}
          </ol>
        </Stack>
        <footer className="vostrel-desktop-runner-batch__footer" data-stays="below">
          {!isStarted && <BatchConcerns plan={plan} versions={versions} />}
          {isStarted && (
            <BatchOutcome
              progress={progress}
              items={items}
              hasEnded={execution.isSuccess}
              isRunning={isRunning}
              isStopping={isRunning && batch.stopRequested}
              isServiceSilent={batch.isServiceSilent}
            />
          )}
          {failedItem && (
            <Text size="sm" fw={600} lang={writtenLanguage(failedItem.title)}>
              {failedItem.title}
            </Text>
          )}
          {/* In the footer, the message is visible however far the list is scrolled. */}
          <WorkspaceStateView
            error={explainDeviceFailure(failedItem?.cause ?? execution.error) ?? link.failure}
            message={isStarted && execution.isError ? 'runnerBatch.halted' : undefined}
            centered={false}
          />
          {/* To stop it in the settings, the user would have to leave the dialog and choose all versions again. */}
          {isWorkerElsewhere && <ActiveWorkerNotice onStopped={execution.reset} />}
          <Group justify="flex-end" gap="xs">
            {isRunning ? (
              <Button variant="default" disabled={batch.stopRequested} onClick={batch.stop}>
                {t('runnerBatch.stop')}
              </Button>
            ) : (
              <Button variant="default" onClick={close}>
                {t('common.close')}
              </Button>
            )}
            <Button ref={startButton} type="submit" loading={isRunning} disabled={!isReady || !device}>
              {t('runnerBatch.start')}
            </Button>
          </Group>
        </footer>
      </form>
      {batch.installationDialog}
    </AppModal>
  );
}
