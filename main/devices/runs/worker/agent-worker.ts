import type { AgentAuthFailureCode } from '../../../../shared/contracts/channels/agent-auth-error.ts';
import type { AndroidAppBuild } from '../../../../shared/contracts/devices/android-app-build.ts';
import { ArtifactUploadError } from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import type { MobileScenario } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import { joinSignals } from '../../../core/cancellation/cancellation.ts';
import type { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import { flushArtifactQueue } from '../artifacts/flush-artifact-queue.ts';
import { type ExecutionOptions, ScenarioExecutor } from '../execution/scenario-executor.ts';
import { hasSoundEnd } from '../has-sound-end.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';
import type { ClaimNote } from '../outbox/claim-note.ts';
import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { AgentClient } from './agent-client.ts';
import { AttemptLease } from './attempt-lease.ts';
import { type ClaimedJob, ClaimReply, readScenario, refuseScenario } from './claimed-job.ts';
import { deliverEvents, type EventTransfer } from './deliver-events.ts';
import { finalRecord } from './final-record.ts';
import { describeFinalScreenshot } from './final-screenshot.ts';

const attemptsAtOnce = 20;
/** Protocol 2 asks for the installed build, which only Android tells. */
const executionVersions = { android: [1, 2], ios: [1] };

export type AgentWorkerOptions = {
  credential: ExecutionCredential;
  driver: WebDriverClient;
  outbox: SqliteResultOutbox;
  claimNote: ClaimNote;
  /** Ends all that the worker does. */
  signal: AbortSignal;
  captureScreen: (signal: AbortSignal, assertLease: () => Promise<void>) => Promise<Buffer>;
  resolveSecret: (projectId: string, name: string, signal: AbortSignal) => Promise<string | undefined>;
  readAndroidBuild: (appId: string, signal: AbortSignal) => Promise<AndroidAppBuild>;
  hasAndroidApp: NonNullable<ExecutionOptions['hasAndroidApp']>;
  proveSessionGone: NonNullable<ExecutionOptions['proveSessionGone']>;
  onEventTransfer: (transfer: EventTransfer) => void;
  /** Called when the server will never take what an attempt has left here. */
  onEventRefusal: (attemptId: string) => void;
};

/** Whether what earlier runs left behind is delivered, still waits for the server, or can never be sent. */
export type Delivery = 'delivered' | 'waiting' | 'damaged';

/** Carries out runs of one device in the agent's name, and has every result on the disk before it is sent. */
export class AgentWorker {
  readonly #options: AgentWorkerOptions;
  readonly #client: AgentClient;
  /** Stops the attempt that is carried out. */
  #running: AbortController | undefined;

  constructor(options: AgentWorkerOptions) {
    this.#options = options;
    this.#client = new AgentClient(options.credential, () => this.#running?.abort());
  }

  /** Why the server accepts the agent no longer; then the worker does nothing any more. */
  get refusal(): AgentAuthFailureCode | undefined {
    return this.#client.refusal;
  }

  /** Sends what earlier runs left behind. The next one may begin only after all is delivered. */
  async recoverPendingResults(): Promise<Delivery> {
    const { signal } = this.#options;
    const attempts = this.#findPending();
    for (const [attemptId, records] of [...attempts].slice(0, attemptsAtOnce)) {
      if (this.refusal) return 'waiting';
      // If the server would not accept an attempt's end, the whole attempt stays here.
      if (hasSoundEnd(records)) await this.#deliver(attemptId);
    }
    await this.#uploadScreenshots(signal);
    const left = [...this.#findPending().values()];
    if (left.some((records) => !hasSoundEnd(records))) return 'damaged';
    return left.length > 0 ? 'waiting' : 'delivered';
  }

  #findPending() {
    const { outbox } = this.#options;
    const records = outbox.getPending().filter(({ attemptId }) => !outbox.isRefused(attemptId));
    return Map.groupBy(records, ({ attemptId }) => attemptId);
  }

  /** Asks for a queued run. After a claim without an answer nobody knows whether one was given away. */
  async claimNextJob(): Promise<ClaimReply | 'refused' | 'unanswered'> {
    const { deviceId, platform } = this.#options.driver.getDeviceBinding();
    const reply = await this.#client.post('agent/claim', {
      deviceKey: deviceId,
      platform: platform.toUpperCase(),
      supportedExecutionVersions: executionVersions[platform],
    });
    if (reply.outcome !== 'answered') return reply.outcome;
    return ClaimReply.safeParse(reply.data).data ?? 'refused';
  }

  /**
   * Carries out a claimed run and keeps its verdict. If that fails, the attempt stays without a verdict and the device
   * does not count as free.
   */
  async runJob(attempt: ClaimedJob): Promise<ExecutionResult> {
    const { claimNote, driver, outbox, signal } = this.#options;
    if (this.#running) throw new Error('Agent worker already has an active job');
    const scenario = readScenario(attempt);
    if (scenario && scenario.platform !== driver.getDeviceBinding().platform) {
      throw new Error('CLAIM_PLATFORM_MISMATCH');
    }
    const running = new AbortController();
    this.#running = running;
    try {
      outbox.beginExecution(attempt);
      claimNote.write({ ...attempt, steps: scenario?.steps.length ?? 0 });
      const attemptSignal = joinSignals(signal, running.signal);
      const result = scenario
        ? await this.#execute(attempt, scenario, attemptSignal)
        : refuseScenario(attempt);
      outbox.enqueue(finalRecord(attempt, result.events.length, result));
      await this.#deliver(attempt.attemptId);
      await this.#uploadScreenshots(attemptSignal);
      return result;
    } finally {
      this.#running = undefined;
    }
  }

  async #execute(
    attempt: LocalAttempt,
    scenario: MobileScenario,
    signal: AbortSignal,
  ): Promise<ExecutionResult> {
    const { driver, readAndroidBuild, hasAndroidApp, resolveSecret, proveSessionGone } = this.#options;
    const { attemptId, fencingToken, projectId } = attempt;
    const lease = new AttemptLease(this.#client, attempt, () => this.#running?.abort());
    try {
      await lease.take(signal);
      const result = await new ScenarioExecutor(driver).execute(scenario, {
        signal,
        readAndroidBuild,
        hasAndroidApp,
        resolveSecret: (name, secretSignal) => resolveSecret(projectId, name, secretSignal),
        proveSessionGone,
        beforeSessionCleanup: (hookSignal) => this.#keepFinalScreen(attempt, scenario, lease, hookSignal),
        onEvent: async (event) => {
          const { eventId: id, sequence } = event;
          this.#options.outbox.enqueue({ id, attemptId, sequence, event, fencingToken, projectId });
          // An outbox that cannot note what was sent cannot keep further results either.
          await this.#sendEvents(attemptId).catch(() => this.#running?.abort());
        },
      });
      const errorMessage = result.errorMessage ?? (lease.isOverdue ? 'SERVICE_UNREACHABLE' : undefined);
      return { ...result, ...(errorMessage && { errorMessage }) };
    } finally {
      lease.end();
    }
  }

  /** What somebody has typed may be on the screen, so a run that types leaves no picture. */
  async #keepFinalScreen(
    attempt: LocalAttempt,
    { steps }: MobileScenario,
    lease: AttemptLease,
    signal: AbortSignal,
  ): Promise<void> {
    const { captureScreen, outbox } = this.#options;
    if (steps.some(({ action }) => action === 'input') || !outbox.artifacts.canCapture()) return;
    const picture = await captureScreen(signal, async () => {
      if (!(await lease.renew(signal))) throw new Error('CAPTURE_BLOCKED');
    });
    const screenshot = await describeFinalScreenshot(attempt, picture);
    signal.throwIfAborted();
    await outbox.artifacts.enqueue(screenshot);
  }

  #sendEvents(attemptId: string): Promise<void> {
    const { outbox, onEventTransfer: onTransfer, onEventRefusal: onRefusal } = this.#options;
    return deliverEvents({ outbox, client: this.#client, onTransfer, onRefusal }, attemptId);
  }

  /** Sends what an attempt that is over has left. */
  async #deliver(attemptId: string): Promise<void> {
    const { claimNote, outbox } = this.#options;
    await this.#sendEvents(attemptId);
    // Were the outbox lost later, the note would have the run reported a second time, as blocked.
    if (outbox.isSettled(attemptId) && claimNote.read()?.attemptId === attemptId) claimNote.remove();
  }

  async #uploadScreenshots(signal: AbortSignal): Promise<void> {
    if (this.refusal) return;
    const { serverUrl, token } = this.#options.credential;
    await flushArtifactQueue(this.#options.outbox.artifacts, {
      credential: { serverUrl, token },
      signal,
      fetchApi: this.#client.fetch,
      assertCurrent: () => {
        if (this.refusal || signal.aborted) throw new ArtifactUploadError('CANCELLED');
      },
    });
  }
}
