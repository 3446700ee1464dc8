import { randomUUID } from 'node:crypto';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  type Interaction,
  InteractionAnswer,
} from '../../../shared/contracts/discovery/discovery-interaction.ts';
import {
  type InteractionOpenAck,
  type InteractionOpenRequest,
  InteractionResolution,
} from '../../../shared/contracts/discovery/interaction-exchange.ts';
import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import { type Clock, systemClock } from '../run/clock.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import type { CommandFence, RunLease } from '../run/runtime-context.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import {
  expireInteraction,
  interactionOpenFence,
  interactionResolutionFence,
  openInteraction,
} from './interaction-endpoints.ts';

type Block = Extract<InteractionOpenRequest, { source: 'LOCAL_BLOCK' }>['code'];

/** Why the user is asked: the AI wants to know something, or this computer can't go on by itself. */
export type QuestionSource =
  { source: 'DECISION'; requestRef: string } | { source: 'LOCAL_BLOCK'; code: Block };

type WaitingInteractionOptions = {
  caller: RunCaller;
  lease: RunLease;
  adoptFence: (fence: RunFence) => void;
  clock?: Clock | undefined;
};

type Resolve = (waiting: InteractionOpenAck, command: CommandFence) => Promise<InteractionResolution>;

/** The one question that a run asks its user, until it is answered or its time is over. */
export class WaitingInteraction {
  readonly #options: WaitingInteractionOptions;
  readonly #clock: Clock;
  #waiting: InteractionOpenAck | undefined;
  #deadline = 0;
  #completion: PromiseWithResolvers<InteractionResolution> | undefined;
  #isBusy = false;
  #isClosed = false;
  #cancelExpiry = () => {};

  constructor(options: WaitingInteractionOptions) {
    this.#options = options;
    this.#clock = options.clock ?? systemClock;
    const { signal } = options.lease;
    signal.addEventListener('abort', this.close, { once: true });
    if (signal.aborted) this.close();
  }

  /** Settles with the open question, or fails when the run can't go on. */
  whenResolved(): Promise<InteractionResolution> {
    ensure(this.#completion !== undefined, 'VERSION_CONFLICT');
    return this.#completion.promise;
  }

  readonly close = (): void => {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#cancelExpiry();
    this.#options.lease.signal.removeEventListener('abort', this.close);
    // A question that is just being answered settles a moment later by itself.
    if (this.#waiting && !this.#isBusy) this.#fail();
  };

  async open(source: QuestionSource, locale: Language): Promise<Interaction> {
    return this.#alone(async () => {
      ensure(!this.#waiting, 'VERSION_CONFLICT');
      const { caller, lease, adoptFence } = this.#options;
      const opened: { ack?: InteractionOpenAck; at: number } = { at: 0 };
      await lease.transition(async () => {
        const request = { ...source, locale, interactionRef: randomUUID(), ...lease.command() };
        const ack = await openInteraction(caller, request, lease.signal);
        opened.at = this.#clock.now();
        adoptFence(interactionOpenFence(ack));
        opened.ack = ack;
      });
      const { ack } = opened;
      ensure(ack !== undefined, 'INTERNAL_ERROR');
      this.#waiting = ack;
      this.#completion = Promise.withResolvers();
      // Nobody has to wait for the question, so its failure must not count as unhandled.
      this.#completion.promise.catch(() => {});
      // The service's own two times: this computer's clock may be wrong.
      const leftMs = Date.parse(ack.interaction.deadlineAt) - Date.parse(ack.serverTime);
      this.#deadline = opened.at + Math.max(0, leftMs);
      this.#watchDeadline();
      return structuredClone(ack.interaction);
    });
  }

  async answer(
    given: InteractionAnswer,
    submit: DiscoveryRunControl['submitAnswer'],
  ): Promise<InteractionResolution> {
    const answer = parseOrFail(InteractionAnswer, given);
    const assertFits = (waiting: InteractionOpenAck | undefined, runVersion?: number) =>
      ensure(
        waiting?.interaction.version === answer.interactionVersion &&
          (runVersion ?? waiting.acceptedRunVersion) === answer.expectedRunVersion,
        'VERSION_CONFLICT',
      );
    assertFits(this.#waiting);
    return this.#resolve(async (waiting, command) => {
      assertFits(waiting, command.expectedRunVersion);
      const { signal } = this.#options.lease;
      const { interactionRef } = waiting.interaction;
      const reply = await withCodes('INTERNAL_ERROR', () =>
        sendPastBusy(signal, () => submit(interactionRef, answer, signal)),
      );
      const resolution = parseOrFail(InteractionResolution, reply, 'PROTOCOL_UNSUPPORTED');
      const isAnswered = resolution.outcome === 'EXPIRED' || resolution.action === answer.action;
      ensure(isAnswered, 'PROTOCOL_UNSUPPORTED');
      return resolution;
    }, true);
  }

  expire(): Promise<InteractionResolution> {
    return this.#resolve(({ interaction }, command) =>
      expireInteraction(
        this.#options.caller,
        interaction.interactionRef,
        { ...command, interactionVersion: interaction.version },
        this.#options.lease.signal,
      ),
    );
  }

  #watchDeadline(): void {
    this.#cancelExpiry();
    if (this.#isClosed || !this.#waiting) return;
    const leftMs = Math.max(0, this.#deadline - this.#clock.now());
    // Whoever waits for the question learns of a failure.
    this.#cancelExpiry = this.#clock.after(leftMs, () => void this.expire().catch(() => {}));
  }

  /** Ends the question at the service. An answer that is refused for what it says may be given again. */
  #resolve(step: Resolve, mayBeRefused = false): Promise<InteractionResolution> {
    return this.#alone(async () => {
      this.#cancelExpiry();
      const waiting = this.#waiting;
      ensure(waiting !== undefined, 'VERSION_CONFLICT');
      const { lease, adoptFence } = this.#options;
      const result: { resolution?: InteractionResolution; refusal?: unknown } = {};
      await lease.controlTransition(async () => {
        const command = lease.command();
        try {
          const resolution = await step(waiting, command);
          ensure(resolves(resolution, waiting, command), 'PROTOCOL_UNSUPPORTED');
          adoptFence(interactionResolutionFence(resolution));
          result.resolution = resolution;
          return resolution.status === 'PREPARING' ? 'renew' : 'retire';
        } catch (error) {
          if (!mayBeRefused || !isRefusal(error)) throw error;
          result.refusal = error;
          return 'renew';
        }
      });
      if (result.refusal) {
        this.#watchDeadline();
        throw result.refusal;
      }
      ensure(result.resolution !== undefined, 'INTERNAL_ERROR');
      this.#waiting = undefined;
      this.#completion?.resolve(result.resolution);
      return result.resolution;
    });
  }

  #fail(): void {
    this.#waiting = undefined;
    this.#completion?.reject(new DiscoveryContractError('LEASE_LOST'));
  }

  async #alone<Result>(operation: () => Promise<Result>): Promise<Result> {
    ensure(!this.#isClosed && !this.#isBusy, 'VERSION_CONFLICT');
    this.#isBusy = true;
    try {
      return await withCodes('INTERNAL_ERROR', operation);
    } finally {
      this.#isBusy = false;
      if (this.#isClosed && this.#waiting) this.#fail();
    }
  }
}

const isRefusal = (error: unknown) =>
  error instanceof DiscoveryContractError &&
  (error.code === 'INPUT_INVALID' || error.code === 'PRIVACY_BLOCKED');

const resolves = (
  { interaction, originalRunVersion }: InteractionResolution,
  { interaction: open }: InteractionOpenAck,
  command: CommandFence,
): boolean =>
  interaction.interactionRef === open.interactionRef &&
  originalRunVersion === command.expectedRunVersion &&
  interaction.executionEpoch === command.executionEpoch &&
  interaction.version === open.version + 1;
