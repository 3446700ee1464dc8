/*
 * Joins the project's exploration state, device choice, start, stop and failures into one object
 * for the page's components. The worker's state settles the phase, and the phase settles what else
 * is read: the devices while the project is free, the run while it is live. Failures of those
 * readings and failures of single commands meet in one failure dialog. A reload invalidates the
 * project, rights and agent caches before the failure is checked again.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';
import { invalidate } from '../../core/data/cached-views.ts';
import { useDiscoveryAvailability } from '../../core/data/discovery/use-discovery-availability.ts';
import { useDiscoveryRun } from '../../core/data/discovery/use-discovery-run.ts';
import { projectRightsKeys } from '../../core/data/projects/project-keys.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { desktopQueryKeys } from '../../core/data/query-keys.ts';
import { useReload } from '../../core/data/reading/use-reload.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { agentQueryKeys } from '../devices/device-query-keys.ts';
import { useDiscoveryFailure } from './failure/use-discovery-failure.ts';
import { useFailureDialog } from './failure/use-failure-dialog.ts';
import { isLiveDiscovery } from './live-discovery.ts';
import type { BlockedApp } from './start/app-check-dialog.tsx';
import { describeTarget } from './start/begin-discovery.ts';
import { useDiscoveryStart } from './start/use-discovery-start.ts';
import { useDiscoveryTargets } from './start/use-discovery-targets.ts';
import { useDiscoveryStop } from './use-discovery-stop.ts';
import { useDiscoveryWorker } from './use-discovery-worker.ts';

export type DiscoveryPageProps = {
  projectId: string;
  /** Whether the page's tab is open. */
  isActive: boolean;
};

/** The state of the project's exploration, and everything that the page can do about it. */
export function useDiscoveryPage({ projectId, isActive }: DiscoveryPageProps) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  const client = useQueryClient();
  const isShown = isOnline && isActive;
  const worker = useDiscoveryWorker(projectId);
  /** The finished run that the user has dismissed to begin a new one. */
  const [dismissedRunId, setDismissedRunId] = useState('');
  const { data: known } = worker.state;
  // Hides only the finished run that was dismissed. With 'a' dismissed, a finished 'a' reads as no
  // state and the phase becomes IDLE, while a finished 'b' is shown as usual.
  const state = known?.phase === 'FINISHED' && known.runId === dismissedRunId ? undefined : known;
  const runId = state?.runId ?? '';
  const isLive = isLiveDiscovery(state);
  const isFinished = state?.phase === 'FINISHED';
  // A state that is not known yet, or that is neither live nor finished, counts as IDLE.
  const phase: DiscoveryState['phase'] = isLive || isFinished ? state.phase : 'IDLE';

  const permission = useProjectPermission(projectId);
  const { project, members } = permission;
  // More than the user's right: it is also false offline and while the tab is closed, which turns
  // off the device readings through `canPrepare`.
  const canWrite = isShown && permission.canWrite;
  const availability = useDiscoveryAvailability(projectId, canWrite);
  const run = useDiscoveryRun(projectId, runId, isShown && isLive, isLive);
  // While another app is explored, this computer can't be made ready for this one.
  const isFree = known !== undefined && !isLive && !known.exploredElsewhere;
  const canPrepare = canWrite && isFree;
  const targets = useDiscoveryTargets({
    projectId,
    project: project.data,
    enabled: canPrepare,
  });

  const [deviceValue, setDeviceValue] = useState<string | null>(null);
  // Worked out on each render. If the device drops out of the lists, the choice becomes undefined
  // although `deviceValue` keeps its value, and it comes back when the device does.
  const choice = targets.choose(deviceValue);

  // Trouble with devices or the connection matters only while a start is possible, so it is no
  // standing failure during a run.
  const idleReadings = isFree ? [targets.known, targets.connection] : [];
  // A run that is over is not read any more, and a last failure to do so would stand for ever.
  const runReadings = isLive ? [run] : [];
  const readings = [worker.state, availability, ...idleReadings, ...runReadings, project, members];
  const standing = useDiscoveryFailure(state, readings);
  const failure = useFailureDialog({ standing: standing.error, standingKey: standing.key, isShown });
  // The recheck waits for the invalidation to settle, so that the failure is not judged before the
  // caches were marked as out of date.
  const retrying = useReload(async () => {
    await invalidate(
      client,
      desktopQueryKeys.project(scope, projectId),
      ...projectRightsKeys(projectId),
      agentQueryKeys.root(scope),
    );
    failure.recheck();
  });

  const [blockedApp, setBlockedApp] = useState<BlockedApp & { isOpen: boolean }>();
  // `basis` is text because `choice` is a new object on each render, while equal texts compare as
  // equal. Going from device 'd1' to 'd2' gives another text and ends a start in preparation; an
  // undefined choice leaves it running.
  const starting = useDiscoveryStart({
    worker,
    bootDevice: targets.bootDevice,
    basis: choice && JSON.stringify([choice.agentId, choice.appId, describeTarget(choice).deviceId]),
    onFailure(error, failed, selection) {
      // `selection` exists only once the request was sent. An APP_BLOCKED error from the
      // preparation therefore goes to the ordinary failure dialog, as the dialog for a blocked app
      // needs the selection.
      const isBlocked = error instanceof DiscoveryContractError && error.code === 'APP_BLOCKED';
      if (!isBlocked || !selection) failure.report(error);
      else {
        // The device id stands in as the name when the model is not known.
        const { model, deviceId } = describeTarget(failed);
        setBlockedApp({ selection, device: model ?? deviceId, isOpen: true });
      }
    },
  });

  const stopping = useDiscoveryStop({ worker, ids: { projectId, runId }, onFailure: failure.report });

  return {
    worker,
    state,
    runId,
    phase,
    /** The platform of the chosen device. */
    platform: choice && describeTarget(choice).platform,
    isLive,
    isFinished,
    permission,
    canWrite,
    availability,
    run,
    targets,
    deviceValue,
    setDeviceValue,
    standing,
    failure,
    retrying,
    blockedApp,
    // Only `isOpen` changes, so the selection and the device name are still there while the dialog
    // closes.
    closeBlockedApp: () => setBlockedApp(blockedApp && { ...blockedApp, isOpen: false }),
    starting,
    stopping,
    /** A stop that waits for the service keeps nobody on the page. */
    isTransitioning: starting.isStarting || (worker.cancel.isPending && !state?.awaitsService),
    // The worker may go on answering with the same finished run, so its id is remembered to keep
    // it hidden. The reload then refreshes what the next start depends on.
    startAnew: () => {
      setDismissedRunId(runId);
      retrying.reload();
    },
  };
}

export type DiscoveryPage = ReturnType<typeof useDiscoveryPage>;
