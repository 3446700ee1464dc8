import type { DiscoveryRunSummary } from '../../shared/contracts/discovery/discovery-run.ts';
import { joinSignals } from '../core/cancellation/cancellation.ts';
import { diagnosticFetch } from '../core/diagnostics/diagnostic-fetch.ts';
import type { DecodePicture } from '../core/picture.ts';
import { isSameAccount, type LocalIdentity } from '../core/session/local-identity.ts';
import { SessionStarts } from '../devices/sessions/session-starts.ts';
import type { Transport } from '../devices/webdriver/appium-connection.ts';
import type { IosSessionTarget } from '../devices/webdriver/ios-session-target.ts';
import { WebDriverClient } from '../devices/webdriver/webdriver-client.ts';
import { runAssetPhase } from './assets/run-asset-phase.ts';
import { endRunAsUser } from './ending/end-run-as-user.ts';
import { exploreApp } from './exploring/explore-app.ts';
import type { NativeSessionJournal } from './journals/native-session-journal.ts';
import type { RunJournals } from './journals/run-journals.ts';
import { ensure, parseOrFail } from './run/ensure.ts';
import { lendWhenFree } from './run/lend-when-free.ts';
import type { PreviewTelemetry } from './run/preview-sink.ts';
import type { AgentLender, RunHooks } from './run/run-hooks.ts';
import { fenceOfRun, isSameFence } from './run/run-position.ts';
import { sendPastBusy } from './run/send-past-busy.ts';
import {
  RuntimeReservation,
  runIdentityFields,
  type SessionOutcome,
  SessionSelection,
} from './run/session-records.ts';
import type { DiscoveryRunControl } from './service/discovery-run-control.ts';
import type { DiscoveryUserAccess } from './service/discovery-user-access.ts';
import type { ClosedSession } from './session/close-session.ts';
import { createProbeTokenManager, type ProbeTokenManager } from './session/probe-token-manager.ts';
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

type DiscoverySessionOptions = SessionRuntime &
  RunJournals & {
    signal: AbortSignal;
    selection: SessionSelection;
  };

/** Drives a run that the service has reserved for this computer, from its first screen to its results. */
export async function runDiscoverySession(
  userAccess: DiscoveryUserAccess,
  agentLender: AgentLender,
  givenReservation: RuntimeReservation,
  options: DiscoverySessionOptions,
): Promise<SessionOutcome> {
  const reservation = parseOrFail(RuntimeReservation, givenReservation);
  const selection = parseOrFail(SessionSelection, options.selection);
  assertOneRun(reservation, selection, options.nativeJournal);
  const { projectId, runId } = reservation;
  const control = userAccess.createDiscoveryUserControl({ projectId, runId }, options.signal);
  const signal = joinSignals(options.signal, control.signal);
  try {
    ensure(isSameAccount(control.identity, options.nativeJournal.scope), 'FORBIDDEN');
    const run = await sendPastBusy(signal, () => control.readRun(control.scope, signal));
    assertReserved(run, reservation, selection);
    const probes = createProbeTokenManager(userAccess, control, selection);
    const session = { userAccess, agentLender, reservation, selection, control, signal, probes };
    const closed = await explore(session, options);
    if (closed.outcome === 'UNANSWERED') options.onUnanswered();
    const outcome = 'fence' in closed ? await endRunAsUser(control, closed, signal) : closed;
    return outcome.outcome === 'FINALIZING'
      ? await makeResults(session, outcome.finalizingRun, options)
      : outcome;
  } finally {
    control.dispose();
  }
}

type Session = {
  userAccess: DiscoveryUserAccess;
  agentLender: AgentLender;
  reservation: RuntimeReservation;
  selection: SessionSelection;
  control: DiscoveryRunControl;
  signal: AbortSignal;
  probes: ProbeTokenManager;
};

async function explore(session: Session, options: DiscoverySessionOptions): Promise<ClosedSession> {
  const { userAccess, agentLender, reservation, selection, control, signal, probes } = session;
  const { journal, nativeJournal, telemetry, decodePicture, transport, storage, prepareProjectLogo } =
    options;
  const { appiumUrl: serverUrl } = nativeJournal.binding;
  const sessionStarts = new SessionStarts(
    { serverUrl, deviceId: reservation.deviceKeySnapshot },
    diagnosticFetch,
  );
  return runLeasedSession(lendTo(nativeJournal.scope, agentLender, signal), reservation, {
    signal,
    control,
    lastingControl: {
      async readRun(scope, callSignal = control.signal) {
        const lasting = userAccess.createDiscoveryUserControl(scope, callSignal);
        return lasting.readRun(scope, callSignal).finally(lasting.dispose);
      },
    },
    driver: createDriver(session, options, sessionStarts.transport),
    sessionStarts,
    appiumUrl: nativeJournal.binding.appiumUrl,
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
        probes,
        onWaiting: options.onWaiting,
        submitAnswer: control.submitAnswer,
        prepareProjectLogo: prepareProjectLogo && ((logoSignal) => prepareProjectLogo(selection, logoSignal)),
      }),
  });
}

async function makeResults(
  { agentLender, control, signal, probes }: Session,
  run: DiscoveryRunSummary,
  options: DiscoverySessionOptions,
): Promise<SessionOutcome> {
  options.onAssetStage();
  const { assetJournal } = options;
  const intent = assetJournal.intentSnapshot();
  ensure(intent !== null, 'ACTION_UNKNOWN');
  return runAssetPhase(agentLender, control, run, {
    journal: assetJournal,
    signal,
    selection: { ...fenceOfRun(run), ...intent.selection },
    packageSnapshot: run.packageSnapshot,
    getProbeId: probes.ensureFresh,
    hooks: options,
    transport: options.transport,
  });
}

/** Reservation, selection and what is kept on this computer have to speak of the same run. */
function assertOneRun(
  reservation: RuntimeReservation,
  selection: SessionSelection,
  { binding, scope }: NativeSessionJournal,
): void {
  const kept = { ...scope, ...binding };
  const isOneRun = runIdentityFields.every(
    (field) => reservation[field] === selection[field] && reservation[field] === kept[field],
  );
  ensure(isOneRun, 'FORBIDDEN');
}

function assertReserved(
  run: DiscoveryRunSummary,
  reservation: RuntimeReservation,
  { selectedModel }: SessionSelection,
): void {
  const isReserved =
    run.status === 'PREPARING' &&
    isSameFence(fenceOfRun(run), reservation) &&
    run.packageSnapshot === reservation.packageSnapshot &&
    run.platform === reservation.platform &&
    run.selectedModel === selectedModel;
  ensure(isReserved, 'VERSION_CONFLICT');
}

/** Lends the agent only for its user, and only as long as the run may go on. */
const lendTo = (user: LocalIdentity, agentLender: AgentLender, signal: AbortSignal): AgentLender => ({
  withExecutionCredential: (task) =>
    lendWhenFree(agentLender, signal).withExecutionCredential(async (credential, executionSignal) => {
      signal.throwIfAborted();
      ensure(isSameAccount(credential, user), 'FORBIDDEN');
      return task(credential, joinSignals(executionSignal, signal));
    }),
});

function createDriver(
  { reservation, control }: Session,
  { nativeJournal, resolveIosTarget }: DiscoverySessionOptions,
  transport: Transport,
): WebDriverClient {
  const { platform, deviceKeySnapshot } = reservation;
  return new WebDriverClient({
    serverUrl: nativeJournal.binding.appiumUrl,
    platform: platform === 'IOS' ? 'ios' : 'android',
    deviceId: deviceKeySnapshot,
    lifecycle: nativeJournal.lifecycle,
    transport,
    ...(resolveIosTarget && {
      resolveIosTarget: (signal: AbortSignal) =>
        resolveIosTarget(deviceKeySnapshot, control.identity, signal),
    }),
  });
}
