import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { RunnerTarget } from '../../runner-batch/runner-target-select.tsx';
import { isRunnable } from './run-offers.ts';
import type { RunPreparation } from './use-run-preparation.ts';

/** Whether the worker serves another device or is being stopped. */
export function isWorkerElsewhere({ worker, device }: RunPreparation): boolean {
  const { status, deviceId, platform } = worker.state.data ?? {};
  if (status === 'stopping') return true;
  if (status !== 'polling' && status !== 'running') return false;
  return device !== undefined && (deviceId !== device.deviceId || platform !== device.platform);
}

/** Whether the scenario wants the app's data cleared, which a real iPhone doesn't do. */
export const wantsKeptData = ({ version, device }: RunPreparation) =>
  version?.definition.startMode === 'CLEAN_START' && device?.platform === 'ios' && device.isRealDevice;

/** Why the chosen run can't be started; undefined when it can. */
export function refuseRun(
  preparation: RunPreparation,
  isOnline: boolean,
  /** Null where the result is meant for no record; undefined while the record is still to be chosen. */
  target: RunnerTarget | null | undefined,
): MessageKey | undefined {
  const { choice, app, version, device, reads, runs, worker } = preparation;
  const agent = reads.agent.data;
  const isFor = ({ projectId, testCaseId, platform }: RunnerTarget) =>
    projectId === choice.projectId && testCaseId === choice.testCaseId && platform === app?.platform;
  const needed = [runs.devices, runs.versions, reads.snapshot, reads.apps, reads.agent, worker.state];

  const refusals: [boolean, MessageKey][] = [
    [!isOnline, 'desktopRun.offline'],
    [reads.rights?.canWrite === false, 'deviceConnection.readOnly'],
    [!reads.canWrite || !version || !device, 'desktopRun.required'],
    [agent?.status !== 'registered' || !agent.projectIds.includes(choice.projectId), 'desktopRun.noAgent'],
    [!isRunnable(version), 'desktopRun.setupRequired'],
    [wantsKeptData(preparation), 'desktopRun.iphoneKeepsData'],
    [isWorkerElsewhere(preparation), 'desktopRun.workerBusy'],
    [!preparation.isDeviceReady, 'desktopRun.deviceUnavailable'],
    [target !== null && !(target && isFor(target)), 'desktopRun.required'],
    [needed.some(({ isError }) => isError), 'desktopRun.required'],
  ];
  return refusals.find(([applies]) => applies)?.[1];
}
