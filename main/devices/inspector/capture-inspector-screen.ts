/*
 * Takes one screen of a registered app, and can keep the device held while a callback works with
 * that screen. The request is parsed, a credential obtained and the app looked up before the
 * device is held. Within the hold the lease is checked, an Android app is looked for, the app is
 * opened and the screen is collected. The callback is awaited inside the work given to
 * `holdDevice`, so its promise decides how long that work lasts. One signal, joined from three
 * sources, runs through all the steps on the device.
 */
import type { AndroidAppBuild } from '../../../shared/contracts/devices/android-app-build.ts';
import { InspectorCaptureRequest } from '../../../shared/contracts/devices/inspector.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import type {
  InspectorMappingTarget,
  MappingSummary,
} from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { CaptureCollector } from '../capture/capture-collector.ts';
import type { DeviceBridge } from '../connected/device-bridge.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { type HeldDevice, type HoldDeviceOptions, holdDevice } from '../inspect-lease/hold-device.ts';
import { firstSessionMs } from '../webdriver/session-start-timeout.ts';
import { findRegisteredApp, type RegisteredApp } from './find-registered-app.ts';
import { describeInspectionFailure, toInspectionFailure } from './inspection-failure.ts';
import { openRegisteredApp } from './open-registered-app.ts';
import { persistScenarioMapping } from './persist-scenario-mapping.ts';

/**
 * Handed to the collector as its `timeoutMs`, beside the limit that the joined signal sets for the
 * whole inspection.
 */
const captureLimitMs = 10_000;
/** What the work may take beside the start of the session. */
const workLimitMs = 10_000;
/** The same for a capture that stays open. */
const openLimitMs = 35_000;

export type InspectorOptions = HoldDeviceOptions & {
  agentRegistry: Pick<AgentRegistry, 'withExecutionCredential'>;
  deviceBridge: Pick<DeviceBridge, 'hasAndroidApp' | 'readInstalledAndroidBuild'>;
  /** Fires when nobody waits for the capture any more. */
  givenUp?: AbortSignal;
};

/** A captured screen whose device is kept. */
export type InspectedScreen = {
  app: RegisteredApp;
  capture: ScreenCapture;
  /**
   * Still bound to the open session, so that elements can be checked on the device after the
   * capture was taken.
   */
  collector: CaptureCollector;
  /** Fires when the device must be left. */
  signal: AbortSignal;
  persistScenarioMapping: (
    targets: InspectorMappingTarget[],
    baseMappingRef: string | null,
  ) => Promise<MappingSummary>;
};

/** The device is left once this is over. */
export type OnCapture = (held: InspectedScreen) => Promise<void>;

/** Opens a registered app on a device, takes its screen and leaves the device. */
export async function captureInspectorScreen(
  options: InspectorOptions,
  given: InspectorCaptureRequest,
  onCapture?: OnCapture,
): Promise<ScreenCapture> {
  // Parsed without throwing and before the `try`, so a malformed request ends as
  // `SESSION_REQUIRED` and is not logged.
  const { data: selection } = InspectorCaptureRequest.safeParse(given);
  if (!selection) throw new InspectorError('SESSION_REQUIRED');
  // The last stage reached, read when a failure is logged. It stays `authorization` through the
  // credential, the app lookup and the taking of the device, because `captureApp` is the first to
  // report another one.
  let stage = 'authorization';
  const onStage = (next: string) => {
    stage = next;
  };
  try {
    return await options.agentRegistry.withExecutionCredential((credential, withdrawn) =>
      inspect({ ...options, onStage, selection, credential, withdrawn, onCapture }),
    );
  } catch (error) {
    const failure = toInspectionFailure(error);
    console.warn('[Vostrel Inspector]', stage, describeInspectionFailure(failure));
    throw failure;
  }
}

type Inspection = InspectorOptions & {
  onStage: (stage: string) => void;
  selection: InspectorCaptureRequest;
  credential: ExecutionCredential;
  withdrawn: AbortSignal;
  onCapture: OnCapture | undefined;
};

async function inspect(inspection: Inspection): Promise<ScreenCapture> {
  const { auth, selection, credential, withdrawn, onCapture } = inspection;
  const { projectId, deviceId } = selection;
  // A valid credential may still not cover this project, so this comes before anything is asked
  // about the app.
  if (!credential.projectIds.includes(projectId)) throw new InspectorError('SESSION_REQUIRED');
  const app = await findRegisteredApp(auth, selection);
  // The lookup takes no signal, so a credential withdrawn meanwhile is noticed here, before a
  // device is held.
  withdrawn.throwIfAborted();
  const platform = app.platform === 'IOS' ? 'ios' : 'android';
  // The start of a session has its own allowance per platform. On top of it come 10,000 ms for a
  // single capture, or 35,000 ms when a callback keeps the screen open.
  const limitMs = firstSessionMs[platform] + (onCapture ? openLimitMs : workLimitMs);
  const signal = joinSignals(withdrawn, inspection.givenUp, timeLimit(limitMs));
  return holdDevice(inspection, { credential, projectId, deviceId, platform }, signal, (device) =>
    captureApp(inspection, app, device, signal),
  );
}

async function captureApp(
  { deviceBridge, selection, credential, onCapture, onStage }: Inspection,
  app: RegisteredApp,
  { client, lease }: HeldDevice,
  signal: AbortSignal,
): Promise<ScreenCapture> {
  const { deviceId } = selection;
  const { platform } = client.getDeviceBinding();
  // The caller chooses the signal that bounds the check. A failed check is translated at once, so
  // the collector and the mapping meet the same error types as whoever asked for the capture.
  const assertLease = (limit: AbortSignal) =>
    lease.check(limit).catch((cause) => {
      throw toInspectionFailure(cause);
    });
  const readBuild = () => deviceBridge.readInstalledAndroidBuild(deviceId, app.appIdentifier, signal);

  onStage('lease-check');
  await assertLease(signal);
  let build: AndroidAppBuild | undefined;
  if (platform === 'android') {
    onStage('app-build');
    // Asked before the session begins: after a refused start nobody can tell whether the device is free.
    const isInstalled = await deviceBridge.hasAndroidApp(deviceId, app.appIdentifier, signal);
    if (!isInstalled) throw new InspectorError('APP_NOT_INSTALLED');
    // Read before the app is opened, and just for a capture that stays open, since the mapping
    // alone uses it. It goes there together with `readBuild`, which can ask the phone again later.
    // On iOS it stays undefined.
    if (onCapture) build = await readBuild();
    // Checked a second time because the questions to the phone took time in which the lease may
    // have ended.
    await assertLease(signal);
  }

  onStage('native-start');
  await lease.keepDuring(signal, () => openRegisteredApp(client, app, signal));
  // Comes between the start and the capture: if the lease cannot be renewed, no screen is
  // collected.
  await lease.renew(signal);
  const timeoutMs = captureLimitMs;
  const collector = new CaptureCollector({
    driver: client,
    deviceId,
    platform,
    timeoutMs,
    signal,
    assertLease,
  });
  onStage('capture');
  const capture = await collector.capture(deviceId);
  // Waiting here is what keeps the device. Without a callback the work ends at once, and a
  // callback that rejects makes the whole capture fail, although the screen was taken.
  await onCapture?.({
    app,
    capture,
    collector,
    signal,
    persistScenarioMapping: (targets, baseMappingRef) =>
      persistScenarioMapping(
        {
          credential,
          app,
          build,
          readBuild,
          leaseId: lease.id,
          // Bound to the signal of the whole inspection, so the mapping need not bring a limit of
          // its own.
          assertLease: () => assertLease(signal),
          capture,
          signal,
        },
        targets,
        baseMappingRef,
      ),
  });
  return capture;
}
