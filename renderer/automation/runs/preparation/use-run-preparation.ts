/*
 * Holds the choice for a run and joins it to the records it points to. The choice keeps ids only;
 * the app, version and device are looked up among the current offers on each render, so an id that
 * is no longer offered gives undefined. The offers build on each other: the project decides the
 * apps, and the app decides the versions and devices. The choice and these offers then go through
 * `completeChoice`, and a changed result is put back into the state.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useDevices } from '../../../core/data/computer/use-devices.ts';
import { useMobileApps } from '../../../core/data/mobile-apps/use-mobile-apps.ts';
import { useAutomationRuns } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { useProjectPermission } from '../../../core/data/projects/project-permission.ts';
import { useDesktopQuery } from '../../../core/data/reading/use-desktop-query.ts';
import { storedTestCases } from '../../../core/data/test-cases/test-case-patch.ts';
import { hierarchyQuery } from '../../../core/data/test-cases/test-case-queries.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { useAgentState } from '../../devices/connection/use-agent-state.ts';
import { useWorkerState } from '../../devices/connection/use-worker-state.ts';
import { listAgentDeviceOptions } from '../../devices/select/agent-device-options.ts';
import type { RunPanelProps } from '../run-panel-props.ts';
import { completeChoice } from './complete-choice.ts';
import type { RunChoice } from './run-choice.ts';
import { offerApps, offerVersions } from './run-offers.ts';

/** The options for a run, what is chosen, and the records behind the choice. */
export function useRunPreparation(props: RunPanelProps, firstChoice: () => RunChoice, runId: string) {
  const isOnline = useOnlineStatus();
  const { devices } = useDevices();
  const { initialTarget, preferredDeviceKey } = props;
  const [choice, setChoice] = useState(firstChoice);
  const { projectId, testCaseId } = choice;

  const access = useProjectPermission(projectId);
  const snapshot = useDesktopQuery(hierarchyQuery(projectId), isOnline);
  const apps = useMobileApps(projectId, isOnline);
  const agent = useAgentState(true).state;
  const worker = useWorkerState(true);
  // Empty until the agent's state has been read and says it is registered. Both the run queries
  // and the device options depend on it.
  const agentId = agent.data?.status === 'registered' ? agent.data.agentId : '';
  const runs = useAutomationRuns(projectId, testCaseId, agentId, runId, isOnline);

  const offeredApps = offerApps(apps.data, access.project.data);
  const app = offeredApps.find(({ id }) => id === choice.appId);
  const offeredVersions = offerVersions(runs.versions.data, app);
  const version = offeredVersions.find(({ id }) => id === choice.versionId);

  // Without an app there is no platform to list devices for, so the list is empty. With an initial
  // target, only the device with the preferred key is left.
  const listDevices = (statuses: string[]) =>
    app
      ? listAgentDeviceOptions({
          agentDevices: runs.devices.data ?? [],
          agentId,
          platform: app.platform,
          devices,
          statuses,
        }).filter(({ deviceId }) => !initialTarget || deviceId === preferredDeviceKey)
      : [];
  // Busy devices are offered as well, so a chosen device that turns from READY to BUSY is still
  // found as `device`.
  const offered = listDevices(['READY', 'BUSY']);
  // Only these may be filled in by `completeChoice`. They also decide `isDeviceReady`: a chosen
  // BUSY device is in `offered` but not here, so it stays chosen without being ready.
  const readyDevices = listDevices(['READY']);
  const device = offered.find(({ value }) => value === choice.deviceId);

  const asked = initialTarget && devices.find(({ deviceId }) => deviceId === preferredDeviceKey);
  const completed = completeChoice(
    choice,
    { apps: offeredApps, versions: offeredVersions, devices: readyDevices },
    { deviceKey: preferredDeviceKey, platform: asked && (asked.platform === 'ios' ? 'IOS' : 'ANDROID') },
  );
  // Setting state while rendering makes React render this again at once. The check is by identity,
  // so `completeChoice` must hand back the same object when it has nothing to add; a new copy each
  // time would never settle.
  if (completed !== choice) setChoice(completed);

  // An option has two ids: `value` is what the choice stores, and `deviceId` is the key by which
  // `useDevices` knows the same device.
  const deviceKey = device?.deviceId;
  const tellDevice = useEffectEvent(props.onDeviceSelected);
  // Reports a device when its key changes, not on each render. The effect event calls the latest
  // callback, so a new function from the parent doesn't cause another report.
  useEffect(() => {
    if (deviceKey) tellDevice(deviceKey);
  }, [deviceKey]);

  const isForRunner = initialTarget !== undefined;
  // Applies only while the choice has no purpose of its own. A version with protocol 2 gives
  // VALIDATION in a plain panel, but REGRESSION when the panel was opened for an initial target.
  const usualPurpose =
    !isForRunner && version?.definition.protocolVersion === 2 ? 'VALIDATION' : 'REGRESSION';
  return {
    choice,
    setChoice,
    purpose: choice.purpose ?? usualPurpose,
    offers: {
      testCases: storedTestCases(snapshot.data?.testCases),
      apps: offeredApps,
      versions: offeredVersions,
      devices: offered,
    },
    app,
    version,
    device,
    /** The same device as this computer sees it. */
    phone: devices.find(({ deviceId }) => deviceId === device?.deviceId),
    isDeviceReady: readyDevices.some(({ value }) => value === device?.value),
    reads: { ...access, snapshot, apps, agent },
    worker,
    runs,
  } as const;
}

export type RunPreparation = ReturnType<typeof useRunPreparation>;
