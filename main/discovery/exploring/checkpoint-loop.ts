import type { QuestionCategory } from '../../../shared/contracts/discovery/discovery-interaction.ts';
import { DiscoveryAnswer } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type {
  DiscoveryInputField,
  DiscoveryQuestion,
} from '../../../shared/contracts/discovery/discovery-state.ts';
import type { CheckpointReceipt } from '../../../shared/contracts/discovery/exploring/discovery-checkpoint.ts';
import { DecisionReceipt } from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { ReviewFrame } from '../preview/live-preview.ts';
import type { LocalInputHelper, LocalInputs } from '../questions/local-input-helper.ts';
import { type QuestionSource, WaitingInteraction } from '../questions/waiting-interaction.ts';
import type { Clock } from '../run/clock.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';
import type { LoopCompletion } from '../run/loop-completion.ts';
import type { OnWaiting } from '../run/run-hooks.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import type { SegmentResult } from '../segment/exploration-segment.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import { type Checkpoint, checkpointFence, postCheckpoint } from './post-checkpoint.ts';

export type CheckpointLoopOptions = {
  context: RuntimeContext;
  caller: RunCaller;
  locale: Language;
  /** Explores from here to the next question. */
  explore: () => Promise<SegmentResult>;
  captureWaitingScreen: () => Promise<ReviewFrame | undefined>;
  userInput: LocalInputHelper;
  /** Answers whether exploring can go on, after a screen that could not be explored or a question of the AI. */
  returnToApp: (isScreenBlocked: boolean) => Promise<boolean>;
  onWaiting: OnWaiting;
  submitAnswer: DiscoveryRunControl['submitAnswer'];
  /** Prepares the run to go on after an answer. */
  afterAnswer: (resolution: InteractionResolution, signal: AbortSignal) => Promise<void>;
  clock?: Clock;
};

/** Why a segment has ended. */
type Stop =
  | { kind: 'FINISHED'; checkpoint: Checkpoint }
  | { kind: 'QUESTION'; source: QuestionSource; decision?: NonNullable<DecisionReceipt['decision']> };

type InputResult = DiscoveryQuestion['inputResult'];

const blocks = ['PRIVACY_BLOCKED', 'APP_BLOCKED', 'DEVICE_DISCONNECTED', 'ACTION_UNKNOWN'] as const;
/** Nobody can answer these from the page; the user has to go to the device. */
const onDevice: readonly QuestionCategory[] = ['CAPTCHA', 'BIOMETRIC', 'APP_PERMISSION'];

/** Explores segment by segment, asks the user in between, and ends when the service goes on with the run. */
export class CheckpointLoop {
  readonly #options: CheckpointLoopOptions;
  readonly #waiting: WaitingInteraction;
  /** What became of the values that the user has typed last; he is told with the next question. */
  #inputResult: InputResult;
  /** Whether the device was not there when the user said to go on. */
  #isDeviceMissing = false;
  /** Whether the user has skipped what there is no way back from. */
  #isStranded = false;

  constructor(options: CheckpointLoopOptions) {
    this.#options = options;
    const { caller, clock, context } = options;
    this.#waiting = new WaitingInteraction({
      caller,
      clock,
      lease: context.lease,
      adoptFence: context.adoptFence,
    });
  }

  async run(): Promise<LoopCompletion> {
    const { lifetimeSignal, lease } = this.#options.context;
    lifetimeSignal.addEventListener('abort', this.#waiting.close, { once: true });
    try {
      for (;;) {
        lifetimeSignal.throwIfAborted();
        lease.assertPreparing();
        await this.#reach({ command: 'ACTIVATE' });
        const stop = await this.#explore();
        if (stop.kind === 'FINISHED') {
          const receipt = await this.#reach(stop.checkpoint);
          return { source: 'CHECKPOINT', receipt };
        }
        const resolution = await this.#ask(stop);
        if (resolution.status !== 'PREPARING') {
          return { source: 'INTERACTION', receipt: resolution };
        }
      }
    } catch (error) {
      throw coded(error);
    } finally {
      lifetimeSignal.removeEventListener('abort', this.#waiting.close);
      this.#waiting.close();
    }
  }

  async #reach(checkpoint: Checkpoint): Promise<CheckpointReceipt> {
    const { caller, context } = this.#options;
    const result: { receipt?: CheckpointReceipt } = {};
    await context.lease.controlTransition(async () => {
      context.lifetimeSignal.throwIfAborted();
      const receipt = await postCheckpoint(caller, checkpoint, context.command(), context.signal);
      context.adoptFence(checkpointFence(receipt));
      result.receipt = receipt;
      return checkpoint.command === 'ACTIVATE' ? 'renew' : 'retire';
    });
    ensure(result.receipt !== undefined, 'INTERNAL_ERROR');
    return result.receipt;
  }

  async #explore(): Promise<Stop> {
    // The user finishes on the device what could not be finished for him.
    if (this.#inputResult) return localBlock('PRIVACY_BLOCKED');
    if (this.#isDeviceMissing) return localBlock('DEVICE_DISCONNECTED');
    if (this.#isStranded) return atLimit;
    try {
      return this.#judge(await this.#options.explore());
    } catch (error) {
      this.#options.context.signal.throwIfAborted();
      const { code } = coded(error);
      if (code === 'QUOTA_EXCEEDED') return atLimit;
      // On a screen that never rests nothing can be aimed at; the user can bring the app to a better one.
      const block = code === 'STALE_OBSERVATION' ? 'APP_BLOCKED' : blocks.find((known) => known === code);
      if (!block) throw error;
      return localBlock(block);
    }
  }

  #judge({ kind, receipt: given }: SegmentResult): Stop {
    const receipt = parseOrFail(DecisionReceipt, given, 'VERSION_CONFLICT');
    const { expectedRunVersion, executionEpoch } = this.#options.context.fence();
    const { decision, requestRef } = receipt;
    const isCurrent =
      receipt.status === 'SUCCEEDED' &&
      receipt.currentRunVersion === expectedRunVersion &&
      receipt.acceptedRunVersion === expectedRunVersion &&
      receipt.executionEpoch === executionEpoch &&
      decision?.kind === kind;
    ensure(isCurrent, 'VERSION_CONFLICT');
    return kind === 'COMPLETE'
      ? { kind: 'FINISHED', checkpoint: { command: 'FINISH_EXPLORATION', reason: 'DECISION', requestRef } }
      : { kind: 'QUESTION', source: { source: 'DECISION', requestRef }, decision };
  }

  /** The device is left to the user while he is asked. */
  async #ask({ source, decision }: Extract<Stop, { kind: 'QUESTION' }>): Promise<InteractionResolution> {
    const { context, locale, captureWaitingScreen, userInput, onWaiting, afterAnswer, returnToApp } =
      this.#options;
    const inputResult = this.#inputResult;
    this.#inputResult = undefined;
    const fields = !inputResult && mayBeTyped(source, decision) ? await userInput.inspect() : [];
    const review = decision ? undefined : await captureWaitingScreen();
    const typed: { inputs?: LocalInputs } = {};
    try {
      await context.suspendNative();
      const interaction = await this.#waiting.open(source, locale);
      const sourceCaptureRef = decision?.observationRef ?? review?.captureRef;
      const question: DiscoveryQuestion = {
        ...interaction,
        inputFields: fields,
        requiredInputs: decision?.question?.requiredInputs ?? [],
        ...(sourceCaptureRef && { sourceCaptureRef }),
        ...(inputResult && { inputResult }),
      };
      const { projectId, runId } = context;
      const answer = (given: DiscoveryAnswer) => this.#answer(given, fields, typed);
      const hide = onWaiting(question, answer, { projectId, runId, ...context.fence() });
      let resolution: InteractionResolution;
      try {
        resolution = await this.#waiting.whenResolved();
      } finally {
        // Bringing the device back may take a while, in which there is nothing to answer.
        hide();
        review?.clear();
      }
      context.lifetimeSignal.throwIfAborted();
      if (resolution.status === 'PREPARING') {
        if (!typed.inputs) await afterAnswer(resolution, context.signal);
        context.lifetimeSignal.throwIfAborted();
        this.#isDeviceMissing = !(await this.#reachDevice());
        const isSkipped = resolution.action === 'SKIP' && !this.#isDeviceMissing;
        this.#isStranded = isSkipped && !(await returnToApp(isScreenBlocked(source)));
        if (typed.inputs) this.#inputResult = await this.#type(typed.inputs);
      }
      return resolution;
    } finally {
      review?.clear();
      forget(typed.inputs);
    }
  }

  /** What was typed for the app stays here until the run goes on, and is never sent. */
  async #answer(
    given: DiscoveryAnswer,
    fields: readonly DiscoveryInputField[],
    typed: { inputs?: LocalInputs },
  ): Promise<void> {
    const { localInputs, ...answer } = parseOrFail(DiscoveryAnswer, given);
    ensure(!typed.inputs, 'VERSION_CONFLICT');
    if (localInputs) {
      ensure(fields.length > 0, 'INPUT_INVALID');
      this.#options.userInput.validate(localInputs);
      typed.inputs = localInputs;
    }
    try {
      await this.#waiting.answer(answer, this.#options.submitAnswer);
    } catch (error) {
      forget(localInputs);
      if (localInputs) delete typed.inputs;
      throw error;
    }
  }

  async #reachDevice(): Promise<boolean> {
    const { resumeNative, signal } = this.#options.context;
    try {
      await resumeNative();
      return true;
    } catch {
      signal.throwIfAborted();
      return false;
    }
  }

  async #type(inputs: LocalInputs): Promise<InputResult> {
    try {
      return (await this.#options.userInput.apply(inputs)) ? undefined : 'APPLIED';
    } catch {
      this.#options.context.signal.throwIfAborted();
      return 'FAILED';
    }
  }
}

const atLimit: Stop = {
  kind: 'FINISHED',
  checkpoint: { command: 'FINISH_EXPLORATION', reason: 'LIMIT_REACHED', requestRef: null },
};

const localBlock = (code: (typeof blocks)[number]): Stop => ({
  kind: 'QUESTION',
  source: { source: 'LOCAL_BLOCK', code },
});

const isScreenBlocked = (source: QuestionSource) =>
  source.source === 'LOCAL_BLOCK' && ['PRIVACY_BLOCKED', 'APP_BLOCKED'].includes(source.code);

function mayBeTyped(source: QuestionSource, decision: DecisionReceipt['decision'] | undefined): boolean {
  if (source.source === 'LOCAL_BLOCK') return source.code === 'PRIVACY_BLOCKED';
  const category = decision?.question?.category;
  return !category || !onDevice.includes(category);
}

function forget(inputs: LocalInputs | undefined): void {
  for (const input of inputs ?? []) input.value = '';
}
