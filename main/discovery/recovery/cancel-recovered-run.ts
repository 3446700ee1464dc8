import { randomUUID } from 'node:crypto';
import type {
  CancelReply,
  CancelRequest,
} from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import { isFinalStatus } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { CancelIntent } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { SettleCommand } from '../../../shared/contracts/discovery/recovery-operations.ts';
import { agreesWithRun, type RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { sameIdentity } from '../../core/session/local-identity.ts';
import { agentCalls, type EndingCalls, userCalls } from '../ending/ending-calls.ts';
import { answersSettle } from '../ending/settle-run.ts';
import { type OpenRunRecord, scopeOf } from '../journals/owner-record.ts';
import { ensure, isSameRecord, withCodes } from '../run/ensure.ts';
import { currentFence, fenceOfRun, isSameFence } from '../run/run-position.ts';
import type { SessionOutcome } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { DiscoveryStart } from '../service/start-client.ts';
import type { EngineParts } from '../start/engine-parts.ts';
import { confirmsRun } from './cleanup-for-recovery.ts';
import { cleanupNativeSession } from './cleanup-native-session.ts';
import { askConsent, assertAgentOf, consumeConsent, lookUpRun } from './recovery-agent.ts';

const stepLimitMs = 15_000;

type CancelParts = EngineParts & {
  /** Stops the automation of a device on which a session may or may not have begun. */
  stopAndroidAutomation: (deviceKey: string, signal: AbortSignal) => Promise<void>;
  /** What could not be taken from an agent while the run held it. */
  retryPendingRevocation: (agentId: string) => Promise<unknown>;
};

/**
 * Cancels a run that an earlier launch has left behind. It counts as cancelled only when nothing of it is left on the
 * device and the service says the same. Unless results are kept, this works without the agent, which may be gone or
 * taken away.
 */
export function cancelRecoveredRun(
  parts: CancelParts,
  record: OpenRunRecord,
  intent: CancelIntent,
  locale: Language,
  callSignal: AbortSignal,
): Promise<SessionOutcome> {
  const { selection, owner, runId } = record;
  const { projectId, agentId } = selection;
  return withCodes('ACTION_UNKNOWN', async () => {
    const control = parts.userAccess.createDiscoveryUserControl({ projectId, runId }, callSignal);
    const start = parts.userAccess.createDiscoveryUserStart(projectId, control.signal);
    try {
      const isOwner = sameIdentity(owner, control.identity) && sameIdentity(owner, start.identity);
      ensure(isOwner, 'FORBIDDEN');
      const signal = joinSignals(callSignal, control.signal, start.signal);
      const cancellation = { parts, record, intent, locale, control, start };
      if (intent.preserveResults) {
        return await parts.agentLender.withExecutionCredential((credential, executionSignal) => {
          assertAgentOf(record, credential);
          const caller = { credential, runId, transport: parts.runtime.transport };
          const agentSignal = joinSignals(signal, executionSignal);
          return new LeftRunCancellation(cancellation, agentCalls(caller, projectId), agentSignal).run();
        });
      }
      const outcome = await new LeftRunCancellation(cancellation, userCalls(control), signal).run();
      if (outcome.cleanupConfirmed) await parts.retryPendingRevocation(agentId).catch(() => {});
      return outcome;
    } finally {
      start.dispose();
      control.dispose();
    }
  });
}

type CancellationOptions = {
  parts: CancelParts;
  record: OpenRunRecord;
  intent: CancelIntent;
  locale: Language;
  control: DiscoveryRunControl;
  start: DiscoveryStart;
};

/** One cancellation. It sends the same request each time, and fails if the run moves meanwhile. */
class LeftRunCancellation {
  readonly #options: CancellationOptions;
  readonly #calls: EndingCalls;
  readonly #signal: AbortSignal;
  readonly #journal: ReturnType<EngineParts['openJournals']>['nativeJournal'];
  #request: CancelRequest | undefined;
  #run: DiscoveryRunSummary | undefined;
  /** Results that are being made already are kept without cancelling anything. */
  #keepsResults: boolean | undefined;
  /** The service knows that the run has nothing on the device. */
  #needsNoCleanup = false;

  constructor(options: CancellationOptions, calls: EndingCalls, signal: AbortSignal) {
    this.#options = options;
    this.#calls = calls;
    this.#signal = signal;
    const { parts, record } = options;
    this.#journal = parts.openJournals(scopeOf(record), record.selection).nativeJournal;
  }

  async run(): Promise<SessionOutcome> {
    const attemptRef = await this.#freeDevice();
    const assertFree = () => {
      const native = this.#journal.read();
      const isFree = attemptRef
        ? native?.phase === 'ABSENT' && native.attemptRef === attemptRef
        : native === null && this.#needsNoCleanup;
      ensure(isFree, 'ACTION_UNKNOWN');
      this.#signal.throwIfAborted();
    };
    assertFree();
    const run = this.#run;
    ensure(run !== undefined, 'ACTION_UNKNOWN');

    const command: SettleCommand = {
      commandRef: randomUUID(),
      ...fenceOfRun(run),
      sessionCleanupConfirmed: true,
      errorCode: null,
    };
    const settled = await this.#calls.settle(command, this.#signal);
    const isCurrent = answersSettle(settled, command) && agreesWithRun({ ...settled, replayed: false });
    ensure(isCurrent, 'VERSION_CONFLICT');
    assertFree();
    // The service goes on with what was found; that is taken up as a recovery of its own.
    if (settled.status === 'FINALIZING') {
      return { outcome: 'FAILED', cleanupConfirmed: false, errorCode: 'ACTION_UNKNOWN' };
    }
    const fence = currentFence(settled);
    const limit = joinSignals(this.#signal, timeLimit(stepLimitMs));
    const { sequence } = await raceAbort(limit, () => this.#calls.cleanup(fence, limit));
    return this.#confirmEnd(fence, settled.currentStatus, sequence);
  }

  async #confirmEnd(fence: RunFence, status: string, cleanupSequence: number): Promise<SessionOutcome> {
    const { control } = this.#options;
    const run = await control.readRun(control.scope, this.#signal);
    const isSettled =
      isSameFence(fenceOfRun(run), fence) &&
      run.status === status &&
      run.lastEventSequence >= cleanupSequence;
    ensure(isSettled, 'VERSION_CONFLICT');
    ensure(isFinalStatus(run.status), 'ACTION_UNKNOWN');
    return { outcome: run.status, cleanupConfirmed: true, errorCode: run.errorCode };
  }

  /** Returns the attempt whose session is gone; undefined if there never was one. */
  async #freeDevice(): Promise<string | undefined> {
    const { parts, record, intent } = this.#options;
    const { platform, deviceKeySnapshot } = record.selection;
    const native = this.#journal.read();
    if (!native) {
      await this.#authorize(joinSignals(this.#signal, timeLimit(stepLimitMs)));
      ensure(this.#needsNoCleanup && this.#journal.read() === null, 'ACTION_UNKNOWN');
      return undefined;
    }
    const isUncertain = native.phase === 'CREATING' && platform === 'ANDROID' && !intent.preserveResults;
    if (!isUncertain) {
      return cleanupNativeSession({
        journal: this.#journal,
        authorize: (signal) => this.#authorize(signal),
        confirm: () => this.#confirm(),
        signal: this.#signal,
        transport: parts.runtime.transport,
      });
    }
    await this.#authorize(this.#signal);
    await this.#confirm();
    await this.#authorize(this.#signal);
    await parts.stopAndroidAutomation(deviceKeySnapshot, this.#signal);
    await this.#authorize(this.#signal);
    ensure(isSameRecord(this.#journal.read(), native), 'VERSION_CONFLICT');
    this.#journal.confirmForcedAutomationStop(native);
    return native.attemptRef;
  }

  async #confirm(): Promise<void> {
    const { locale } = this.#options;
    const ticket = await askConsent(this.#options, 'discovery-recovery', locale);
    await consumeConsent(this.#options, 'discovery-recovery', ticket);
  }

  /** Fails unless the service lets the run be ended now, and the run has not moved since it was last asked. */
  async #authorize(signal: AbortSignal): Promise<void> {
    const { parts, record } = this.#options;
    const found = await lookUpRun({ record, start: this.#options.start, signal });
    const run = await this.#cancel(found, signal);
    const fence = fenceOfRun(run);
    const last = this.#run;
    const isUnmoved = !last || (isSameFence(fenceOfRun(last), fence) && last.status === run.status);
    ensure(isUnmoved, 'VERSION_CONFLICT');
    this.#run = run;
    ensure(confirmsRun(await this.#calls.check(fence, signal), run, record.selection), 'VERSION_CONFLICT');
    const native = this.#journal.read();
    ensure(native !== null || this.#needsNoCleanup, 'ACTION_UNKNOWN');
    if (native && native.phase !== 'ABSENT') await parts.readiness.checkDevice(record.selection, signal);
  }

  async #cancel(found: DiscoveryRunSummary, signal: AbortSignal): Promise<DiscoveryRunSummary> {
    const { control, intent } = this.#options;
    this.#keepsResults ??= found.status === 'FINALIZING' && intent.preserveResults;
    this.#needsNoCleanup = false;
    if (this.#keepsResults) return found;
    this.#request ??= { ...intent, expectedRunVersion: found.version };
    const reply = await control.submit(control.scope, this.#request, signal);
    const { run, currentCancellation } = reply;
    const isAsked =
      run.status !== 'CANCEL_REQUESTED' || currentCancellation?.preserveResults === intent.preserveResults;
    ensure(isAsked, 'VERSION_CONFLICT');
    this.#needsNoCleanup = saysNothingIsLeft(reply);
    return run;
  }
}

const saysNothingIsLeft = ({ run, currentCancellation }: CancelReply): boolean =>
  currentCancellation?.nativeCleanupRequired === false &&
  currentCancellation.acceptedRunVersion === run.version &&
  currentCancellation.executionEpoch === run.executionEpoch &&
  currentCancellation.status === run.status;
