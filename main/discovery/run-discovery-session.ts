import { SessionStarts } from '../devices/sessions/session-starts.ts';
import type { Transport } from '../devices/webdriver/appium-connection.ts';
import type { IosSessionTarget } from '../devices/webdriver/ios-session-target.ts';
import { WebDriverClient } from '../devices/webdriver/webdriver-client.ts';
import type { ExecutionCredential } from '../host/agent/agent-credential.ts';
import { joinSignals } from '../host/cancellation/cancellation.ts';
import { diagnosticFetch } from '../host/diagnostics/diagnostic-fetch.ts';
import type { DecodePicture } from '../host/ports/picture.ts';
import { isSameAccount, type LocalIdentity } from '../host/session/server-origin.ts';
import { runAssetPhase } from './assets/run-asset-phase.ts';
import { exploreApp } from './exploring/explore-app.ts';
import type { DiscoveryActionJournal } from './journals/action-journal.ts';
import type { AssetPlanJournal } from './journals/asset-plan-journal.ts';
import type { NativeSessionJournal } from './journals/native-session-journal.ts';
import { ensure, isSameRecord, parseOrFail } from './run/ensure.ts';
import type { PreviewTelemetry } from './run/preview-sink.ts';
import type { ExecutionCore, RunHooks } from './run/run-hooks.ts';
import { fenceOfRun, isSameFence } from './run/run-position.ts';
import {
  RuntimeReservation,
  runIdentityFields,
  type SessionOutcome,
  SessionSelection,
} from './run/session-records.ts';
import type { DiscoveryUsers } from './service/discovery-users.ts';
import { createProbeTokenManager } from './session/probe-token-manager.ts';
import { runLeasedSession } from './session/run-leased-session.ts';

/** What every session of this computer runs with. */
export type SessionRuntime = RunHooks & {
  telemetry: PreviewTelemetry;
  decodePicture: DecodePicture;
  /** Helper apps on a real iOS device have to be signed for it. */
  resolveIosTarget?: (
    deviceKey: string,
    owner: LocalIdentity,
    signal: AbortSignal,
  ) => Promise<IosSessionTarget>;
  transport?: Transport | undefined;
  storage?: typeof fetch | undefined;
  /** Gives the project the app's icon, if it has none. */
  prepareProjectLogo?: (selection: SessionSelection, signal: AbortSignal) => Promise<void>;
};

/** What is kept of a run while it is driven. */
export type RunJournals = {
  journal: DiscoveryActionJournal;
  assetJournal: AssetPlanJournal;
  nativeJournal: NativeSessionJournal;
};

type DiscoverySessionOptions = SessionRuntime &
  RunJournals & {
    signal: AbortSignal;
    selection: SessionSelection;
  };

/** Drives a run that the service has reserved for this computer, from its first screen to its results. */
export async function runDiscoverySession(
  users: DiscoveryUsers,
  core: ExecutionCore,
  givenReservation: RuntimeReservation,
  options: DiscoverySessionOptions,
): Promise<SessionOutcome> {
  const reservation = parseOrFail(RuntimeReservation, givenReservation);
  const selection = parseOrFail(SessionSelection, options.selection);
  const { journal, assetJournal, nativeJournal, telemetry, decodePicture, transport, storage } = options;
  const { projectId, runId, packageSnapshot, platform, deviceKeySnapshot } = reservation;
  ensure(
    runIdentityFields.every((field) => reservation[field] === selection[field]),
    'FORBIDDEN',
  );
  const { appiumUrl, ...boundDevice } = nativeJournal.binding;
  ensure(
    isSameRecord(boundDevice, { deviceKeySnapshot, platform, packageSnapshot }) &&
      nativeJournal.scope.runId === runId &&
      nativeJournal.scope.projectId === projectId &&
      nativeJournal.scope.agentId === reservation.agentId,
    'FORBIDDEN',
  );

  const control = users.createDiscoveryUserControl({ projectId, runId }, options.signal);
  const signal = joinSignals(options.signal, control.signal);
  try {
    const run = await control.readRun(control.scope, signal);
    const isReserved =
      run.status === 'PREPARING' &&
      isSameFence(fenceOfRun(run), reservation) &&
      run.packageSnapshot === packageSnapshot &&
      run.platform === platform &&
      run.selectedModel === selection.selectedModel;
    ensure(isReserved, 'VERSION_CONFLICT');

    const probes = createProbeTokenManager(users, control, selection);
    const answered: { failure?: unknown } = {};
    const resume: typeof probes.resume = async (resolution, resumeSignal) => {
      try {
        await probes.resume(resolution, resumeSignal);
      } catch (error) {
        // A stop cuts it short, which says nothing against the model.
        if (!resumeSignal.aborted) answered.failure = error;
        throw error;
      }
    };
    const { resolveIosTarget, prepareProjectLogo } = options;
    const sessionStarts = new SessionStarts(diagnosticFetch);
    const driver = new WebDriverClient({
      serverUrl: appiumUrl,
      platform: platform === 'IOS' ? 'ios' : 'android',
      deviceId: deviceKeySnapshot,
      lifecycle: nativeJournal.lifecycle,
      transport: sessionStarts.transport,
      ...(resolveIosTarget && {
        resolveIosTarget: (callSignal: AbortSignal) =>
          resolveIosTarget(deviceKeySnapshot, control.identity, callSignal),
      }),
    });
    const isOwn = (credential: ExecutionCredential) =>
      isSameAccount(credential, control.identity) && isSameAccount(credential, nativeJournal.scope);
    const boundCore: ExecutionCore = {
      withExecutionCredential: (task) =>
        core.withExecutionCredential((credential, executionSignal) => {
          signal.throwIfAborted();
          ensure(isOwn(credential), 'FORBIDDEN');
          return task(credential, joinSignals(executionSignal, signal));
        }),
    };

    const lastingControl: Pick<typeof control, 'readRun'> = {
      async readRun(scope, callSignal = control.signal) {
        const lasting = users.createDiscoveryUserControl(scope, callSignal);
        return lasting.readRun(scope, callSignal).finally(lasting.dispose);
      },
    };

    const outcome = await runLeasedSession(boundCore, reservation, {
      signal,
      control,
      lastingControl,
      driver,
      sessionStarts,
      appiumUrl,
      transport,
      registerStop: options.registerStop,
      explore: (context) =>
        exploreApp(context, {
          selection,
          journal,
          telemetry,
          decodePicture,
          transport,
          storage,
          probes: { ensureFresh: probes.ensureFresh, resume },
          onWaiting: options.onWaiting,
          submitAnswer: control.submitAnswer,
          ...(prepareProjectLogo && {
            prepareProjectLogo: (logoSignal: AbortSignal) => prepareProjectLogo(selection, logoSignal),
          }),
        }),
    });
    if (outcome.outcome !== 'FINALIZING') return outcome;

    if (answered.failure) throw answered.failure;

    options.onAssetStage();
    const intent = assetJournal.intentSnapshot();
    ensure(intent !== null, 'ACTION_UNKNOWN');
    return await runAssetPhase(core, control, outcome.finalizingRun, {
      journal: assetJournal,
      signal,
      selection: { ...fenceOfRun(outcome.finalizingRun), ...intent.selection },
      packageSnapshot,
      getProbeId: probes.ensureFresh,
      registerStop: options.registerStop,
      transport,
    });
  } finally {
    control.dispose();
  }
}
