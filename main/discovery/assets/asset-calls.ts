import type { z } from 'zod';
import {
  AssetApplyReply,
  AssetApplyRequest,
} from '../../../shared/contracts/discovery/assets/asset-apply.ts';
import {
  AssetBatchReceipt,
  AssetBatchRequest,
} from '../../../shared/contracts/discovery/assets/asset-batch.ts';
import {
  AssetPlanCommand,
  AssetPlanReceipt,
  AssetPlanRef,
} from '../../../shared/contracts/discovery/assets/asset-plan.ts';
import {
  AssetChunkSettle,
  AssetChunkSettleReceipt,
  AssetFinishCommand,
  AssetFinishReceipt,
  AssetPlanStatus,
  ScreensOnlyApplyReceipt,
} from '../../../shared/contracts/discovery/assets/asset-plan-progress.ts';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { outlastFault } from '../run/outlast-fault.ts';
import { isServiceFault } from '../run/passing-refusal.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';

const planLimits = { timeoutMs: 30_000 };
/** In this time the service reads pictures and writes test cases. */
const modelLimits = { timeoutMs: 75_000 };
const longReply = { maxReplyBytes: DISCOVERY_LIMITS.metadataBytes };

/** Asks the service to turn what was explored into designs and test cases, step by step. */
export class AssetCalls {
  readonly #caller: RunCaller;
  readonly #run: DiscoveryRunRef & { selectedModel: string };
  readonly #signal: AbortSignal;
  /** What the service fails at for good, so that the next parts of the results don't wait for it as long again. */
  readonly #broken = new Set<z.ZodType>();

  constructor(caller: RunCaller, run: DiscoveryRunRef & { selectedModel: string }, signal: AbortSignal) {
    this.#caller = caller;
    this.#run = run;
    this.#signal = signal;
  }

  async createPlan(given: AssetPlanCommand): Promise<AssetPlanReceipt> {
    const { commandRef, ...plan } = parseOrFail(AssetPlanCommand, given);
    const limits = { ...planLimits, ...longReply };
    const receipt = await this.#post('asset-plan', { commandRef, ...plan }, AssetPlanReceipt, limits);
    const isAnswer = receipt.commandRef === commandRef && repeats(receipt.plan, { ...this.#ids, ...plan });
    ensure(isAnswer, 'PROTOCOL_UNSUPPORTED');
    return receipt;
  }

  readProgress(given: AssetPlanRef): Promise<AssetPlanStatus> {
    const plan = parseOrFail(AssetPlanRef, given);
    const limits = { ...planLimits, ...longReply };
    return this.#ask('asset-plan/progress', plan, AssetPlanStatus, plan, limits);
  }

  requestBatch(given: AssetBatchRequest): Promise<AssetBatchReceipt> {
    const request = parseOrFail(AssetBatchRequest, given);
    const { requestRef, batchRef } = request;
    const { selectedModel } = this.#run;
    const echo = { requestRef, batchRef, selectedModel };
    return this.#ask('asset-batches', request, AssetBatchReceipt, echo, modelLimits);
  }

  async generateScreens(batchRef: string, given: AssetPlanRef): Promise<ScreensOnlyApplyReceipt> {
    const plan = parseOrFail(AssetPlanRef, given);
    const path = `asset-plan/chunks/${encodeURIComponent(batchRef)}/screens`;
    const receipt = await this.#ask(path, plan, ScreensOnlyApplyReceipt, plan, modelLimits);
    ensure(receipt.batch.batchRef === batchRef, 'PROTOCOL_UNSUPPORTED');
    return receipt;
  }

  applyBatch(batchRef: string, given: AssetApplyRequest): Promise<AssetApplyReply> {
    const request = parseOrFail(AssetApplyRequest, given);
    const path = `asset-batches/${encodeURIComponent(batchRef)}/apply`;
    const { payloadHash } = request;
    const limits = { ...modelLimits, ...longReply };
    return this.#ask(path, request, AssetApplyReply, { batchRef, payloadHash }, limits);
  }

  /** `payloadHash` is that of the batch which was applied. */
  settleChunk(
    batchRef: string,
    given: AssetChunkSettle,
    payloadHash: string | null,
  ): Promise<AssetChunkSettleReceipt> {
    const settle = parseOrFail(AssetChunkSettle, given);
    ensure((payloadHash !== null) === (settle.status === 'APPLIED'), 'INPUT_INVALID');
    const { expectedRunVersion, executionEpoch, ...others } = settle;
    const path = `asset-plan/chunks/${encodeURIComponent(batchRef)}/settle`;
    const echo = {
      ...others,
      batchRef,
      payloadHash,
      originalRunVersion: expectedRunVersion,
      originalExecutionEpoch: executionEpoch,
    };
    return this.#ask(path, settle, AssetChunkSettleReceipt, echo, planLimits);
  }

  finalize(given: AssetFinishCommand): Promise<AssetFinishReceipt> {
    const { expectedRunVersion, executionEpoch, ...finish } = parseOrFail(AssetFinishCommand, given);
    const body = { ...finish, expectedRunVersion, executionEpoch };
    const echo = {
      ...finish,
      originalRunVersion: expectedRunVersion,
      originalExecutionEpoch: executionEpoch,
    };
    return this.#ask('asset-plan/finalize', body, AssetFinishReceipt, echo, planLimits);
  }

  get #ids(): DiscoveryRunRef {
    const { projectId, runId } = this.#run;
    return { projectId, runId };
  }

  /** Refuses a reply that does not repeat the values of its request, as it belongs to another one. */
  async #ask<Schema extends z.ZodType<object>>(
    path: string,
    body: object,
    schema: Schema,
    echo: Partial<z.output<Schema>>,
    limits: typeof planLimits,
  ): Promise<z.output<Schema>> {
    const reply = await this.#post(path, body, schema, limits);
    ensure(repeats(reply, { ...this.#ids, ...echo }), 'PROTOCOL_UNSUPPORTED');
    return reply;
  }

  async #post<Schema extends z.ZodType>(
    path: string,
    body: object,
    schema: Schema,
    limits: typeof planLimits,
  ): Promise<z.output<Schema>> {
    const post = () =>
      withCodes('INTERNAL_ERROR', () => postToRun(this.#caller, path, body, schema, this.#signal, limits));
    const ask = () => sendPastBusy(this.#signal, post);
    try {
      const reply = await (this.#broken.has(schema) ? ask() : outlastFault(this.#signal, ask));
      this.#broken.delete(schema);
      return reply;
    } catch (error) {
      if (isServiceFault(error)) this.#broken.add(schema);
      throw error;
    }
  }
}

const repeats = (reply: object, echo: object) =>
  Object.entries(echo).every(([field, value]) => Reflect.get(reply, field) === value);
