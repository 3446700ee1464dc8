import { localDiscoveryCapabilities } from '../../../shared/contracts/discovery/discovery-capabilities.ts';
import type { DiscoveryReservation } from '../../../shared/contracts/discovery/discovery-reservation.ts';
import type {
  DiscoverySelection,
  DiscoveryStartIntent,
} from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { isSameAccount, type LocalIdentity } from '../../core/session/local-identity.ts';
import { coded, ensure, withCodes } from '../run/ensure.ts';
import type { RunHooks } from '../run/run-hooks.ts';
import { fenceOfRun } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import { runDiscoverySession } from '../run-discovery-session.ts';
import type { DiscoveryStart } from '../service/start-client.ts';
import { consentTarget, type EngineParts } from './engine-parts.ts';

const startLimitMs = 30_000;
/** The devices are listed before the consent counts, and a busy Mac takes its time for that. */
const consentLimitMs = 60_000;

export type LaunchOptions = {
  selection: DiscoverySelection;
  intent: DiscoveryStartIntent;
  locale: Language;
  signal: AbortSignal;
  /** Called right before the service is asked for a run. */
  beforeReservation: () => void;
  hooks: RunHooks;
};

export type Launched = {
  reservation: DiscoveryReservation;
  /** How the run ends; nothing when the service has not made a new one. */
  completion: Promise<SessionOutcome> | null;
};

/** Reserves a run with the user's consent, and begins to explore. */
export async function launchDiscovery(parts: EngineParts, options: LaunchOptions): Promise<Launched> {
  const { selection } = options;
  const start = parts.userAccess.createDiscoveryUserStart(selection.projectId, options.signal);
  const signal = joinSignals(options.signal, start.signal);
  let isLaunched = false;
  try {
    const reservation = await withCodes('INTERNAL_ERROR', () => reserve(parts, options, start, signal));
    signal.throwIfAborted();
    const isSelected =
      reservation.deviceKeySnapshot === selection.deviceKeySnapshot &&
      reservation.run.platform === selection.platform;
    ensure(isSelected, 'PROTOCOL_UNSUPPORTED');
    if (!reservation.created) return { reservation, completion: null };

    const completion = explore(parts, options, reservation, start.identity, signal).finally(start.dispose);
    // The caller may ask for the end only later, so a failure must not count as unhandled.
    completion.catch(() => {});
    isLaunched = true;
    return { reservation, completion };
  } catch (error) {
    throw coded(error);
  } finally {
    if (!isLaunched) start.dispose();
  }
}

async function reserve(
  { consentService, readiness, agentLender }: EngineParts,
  { selection, intent, beforeReservation }: LaunchOptions,
  start: DiscoveryStart,
  signal: AbortSignal,
): Promise<DiscoveryReservation> {
  const { projectId, agentId, deviceId, packageSnapshot } = selection;
  const consent = await raceAbort(joinSignals(signal, timeLimit(consentLimitMs)), () =>
    consentService.consume(intent.consentTicket, { ...consentTarget(selection), purpose: 'discovery' }),
  );
  ensure(isSameAccount(consent, start.identity), 'FORBIDDEN');
  await raceAbort(signal, () => readiness.checkReadiness(selection, signal));
  const startSignal = joinSignals(signal, timeLimit(startLimitMs));
  return raceAbort(startSignal, () =>
    agentLender.withExecutionCredential(async (credential, executionSignal) => {
      const limited = joinSignals(startSignal, executionSignal);
      limited.throwIfAborted();
      const isOwnAgent =
        credential.agentId === agentId &&
        isSameAccount(credential, start.identity) &&
        credential.projectIds.includes(projectId);
      ensure(isOwnAgent, 'FORBIDDEN');
      beforeReservation();
      return start.submit(
        {
          agentId,
          deviceId,
          packageSnapshot,
          selectedModel: intent.selectedModel,
          probeId: intent.probeId,
          idempotencyKey: intent.idempotencyKey,
          capabilities: localDiscoveryCapabilities(),
          consent: true,
          replaceExistingDiscovery: true,
        },
        limited,
      );
    }),
  );
}

async function explore(
  { userAccess, agentLender, openJournals, runtime }: EngineParts,
  { selection, intent, locale, hooks }: LaunchOptions,
  { run, agentId, deviceKeySnapshot, configurationHash, promptVersion }: DiscoveryReservation,
  { serverUrl, userId }: LocalIdentity,
  signal: AbortSignal,
): Promise<SessionOutcome> {
  return withCodes('INTERNAL_ERROR', async () => {
    // Lets the caller take note of the run first.
    await null;
    signal.throwIfAborted();
    const { runId, projectId, platform, packageSnapshot, selectedModel } = run;
    const identity = { runId, projectId, agentId, deviceKeySnapshot, platform, packageSnapshot };
    const journals = openJournals({ serverUrl, userId, agentId, projectId, runId }, selection);
    journals.assetJournal.reserveIntent({ mode: 'MODEL', locale, selectedModel, screensOnlyOnFailure: true });
    const reservation = { ...identity, ...fenceOfRun(run) };
    const { probeId } = intent;
    return runDiscoverySession(userAccess, agentLender, reservation, {
      ...runtime,
      ...hooks,
      ...journals,
      signal,
      selection: { ...identity, selectedModel, configurationHash, promptVersion, probeId, locale },
    });
  });
}
