/*
 * Answers the page's requests about connected devices, their helpers and the state of the
 * automation tools. Work that touches the devices takes its turn in the shared queue, while
 * diagnostics and the two ways of stopping runs do not wait there. A changed device list is also
 * reported to the service on the way to the page. Failures of the helper requests come back as
 * `ok: false` instead of an error.
 */
import { HelperInventoryRequest } from '../../../shared/contracts/devices/android-helpers.ts';
import { AppiumPrepareRequest } from '../../../shared/contracts/devices/appium-setup.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { AutomationEngine } from '../../devices/engine/automation-engine.ts';
import type { AndroidHelperBaselines } from '../../devices/helper-baselines/android-helper-baselines.ts';
import type { JobWorkerLoop } from '../../devices/runs/worker/job-worker-loop.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import { cancelRun, emergencyStopAll } from '../lifecycle/stop-runs.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import type { Handlers } from './handler.ts';

type DeviceHandlersOptions = {
  activity: HostActivity;
  enqueue: EnqueueOperation;
  auth: Pick<DesktopAuth, 'getSession'>;
  deviceBridge: DeviceBridge;
  currentEngine: () => Pick<AutomationEngine, 'driverInstalled'>;
  androidHelperBaselines: Pick<AndroidHelperBaselines, 'cleanup'>;
  agentRegistry: Pick<AgentRegistry, 'reportDeviceInventory'>;
  deviceUse: Pick<DeviceUse, 'whileMaintaining'>;
  jobWorker: Pick<JobWorkerLoop, 'getState'>;
  desktopServices: Pick<DesktopServices, 'stopExecution'>;
  webRunService: WebRunService;
};

const helperQueryMs = 20_000;

export function createDeviceHandlers(options: DeviceHandlersOptions): Handlers<'runner'> {
  const { activity, agentRegistry, auth, currentEngine, deviceBridge, deviceUse, enqueue, jobWorker } =
    options;

  /** What the service was told last; pages look every few seconds whether anything has changed. */
  let reported = '';
  async function reportChange(devices: DeviceInfo[]): Promise<void> {
    // The whole list is compared as text, so a changed field counts as a change, and so does
    // another order of the same devices.
    const inventory = JSON.stringify(devices);
    if (inventory === reported) return;
    try {
      await agentRegistry.reportDeviceInventory(devices);
      // Set only after the report has succeeded. Were it set before, a failed report would count
      // as told and would not be repeated until the devices changed again.
      reported = inventory;
    } catch {
      // What is connected here is shown all the same, and told at the next look.
    }
  }

  return {
    'runner:get-devices': () =>
      enqueue(async () => {
        const devices = await deviceBridge.listDevices();
        // During a login the list is still shown but not reported; `reported` stays as it was, so
        // the next look after the login makes up for it.
        if (!activity.loginInProgress) await reportChange(devices);
        return devices;
      }),

    'runner:android-automation-helpers': async (request) => {
      const query = HelperInventoryRequest.safeParse(request);
      if (!query.success || activity.isQuitting || activity.helperQueryInFlight) return { ok: false };
      // Set before the request joins the queue, so a second one is refused even while the first
      // still waits for its turn. The `finally` below clears it on every way out.
      activity.helperQueryInFlight = true;
      try {
        return await enqueue(async () => {
          // Checked again when the turn comes, since a login may have begun or the session may
          // have ended in the meantime.
          if (activity.loginInProgress || !(await auth.getSession())) return { ok: false };
          // The time starts to run here and not at the request, so waiting in the queue uses up
          // none of the 20 seconds.
          const signal = timeLimit(helperQueryMs);
          const data = await deviceBridge.getAndroidAutomationHelpers(query.data.deviceId, signal);
          return { ok: true, data };
        });
      } catch {
        return { ok: false };
      } finally {
        activity.helperQueryInFlight = false;
      }
    },

    'runner:android-helpers-cleanup': async (request) => {
      try {
        return await enqueue(() =>
          deviceUse.whileMaintaining(() => options.androidHelperBaselines.cleanup(request)),
        );
      } catch {
        // Any failure ends here, one of the cleanup itself as well as a refusal to begin, and the
        // page is told `BUSY` for all of them.
        return { ok: false, code: 'BUSY' };
      }
    },

    'runner:get-diagnostics': async (request) => {
      const platform = AppiumPrepareRequest.nullish().parse(request)?.platform;
      // A request for `ios` gives `['ios']`, and the answer then holds `appiumDrivers` with that
      // one key and `appiumDriverReady` with the same value. Without a platform both are looked up
      // and `appiumDriverReady` is left out.
      const platforms = platform ? [platform] : (['android', 'ios'] as const);
      // `Promise.all` keeps the order of its input, so `installed[index]` belongs to
      // `platforms[index]`. If one lookup fails, the whole request fails.
      const [diagnostics, ...installed] = await Promise.all([
        deviceBridge.getDiagnostics(),
        ...platforms.map((name) => currentEngine().driverInstalled(name)),
      ]);
      return {
        ...diagnostics,
        appiumDrivers: Object.fromEntries(platforms.map((name, index) => [name, installed[index]])),
        ...(platform && { appiumDriverReady: installed[0] }),
        workerStatus: jobWorker.getState().status,
      };
    },

    'runner:emergency-stop': () => emergencyStopAll(options),
    'runner:cancel-run': () => cancelRun(options),
  };
}
