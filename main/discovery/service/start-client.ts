import { z } from 'zod';
import { TokenUsage } from '../../../shared/contracts/discovery/ai-trace.ts';
import {
  DISCOVERY_CONTRACT_VERSION,
  DiscoveryCapabilityReply,
} from '../../../shared/contracts/discovery/discovery-capabilities.ts';
import type { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  DiscoveryReservation,
  DiscoveryReservationRequest,
  StartLookupReply,
  StartLookupRequest,
} from '../../../shared/contracts/discovery/discovery-reservation.ts';
import { ProbeId } from '../../../shared/contracts/discovery/discovery-selection.ts';
import { boundedText, isTrimmed, ScopeId, Uuid } from '../../../shared/contracts/primitives.ts';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import type { BoundUserApi, BoundUserContext } from '../../core/session/bound-user-api.ts';
import { createJsonExchange } from '../../core/session/json-exchange.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';

const modelProbeMs = 60_000;

const ModelProbe = z.strictObject({
  model: boundedText(200).refine(isTrimmed),
  contractVersion: z.literal(DISCOVERY_CONTRACT_VERSION),
  idempotencyKey: Uuid,
});

/** Proves for a while that the model can be used. */
export const ModelProbeReceipt = z.strictObject({
  model: boundedText(500),
  actualModel: boundedText(500),
  contractVersion: z.literal(DISCOVERY_CONTRACT_VERSION),
  /** Milliseconds since the epoch. */
  expiresAt: z.int().positive(),
  nonce: Uuid,
  attempts: z.int().min(1).max(3),
  usage: TokenUsage.nullable(),
  probeId: ProbeId,
});
export type ModelProbeReceipt = z.infer<typeof ModelProbeReceipt>;

const ProjectLogo = z.object({ logoKey: z.string().nullable() });
const LogoReply = z.object({ applied: z.boolean() });

/** What the signed-in user may do in a project before a run is known. */
export function createDiscoveryStart(project: string, context: BoundUserContext) {
  const projectId = parseOrFail(ScopeId, project);
  const call = createJsonExchange(context);
  const callModel = createJsonExchange(context, { timeoutMs: modelProbeMs });
  const base = `/api/projects/${projectId}`;

  return {
    projectId,

    async needsProjectLogo(signal?: AbortSignal): Promise<boolean> {
      const { data } = await call(base, 'GET', undefined, signal);
      return ProjectLogo.safeParse(data).data?.logoKey === null;
    },

    async applyProjectLogo(
      platform: DiscoveryPlatform,
      target: string,
      imageBase64: string | null,
      signal?: AbortSignal,
    ): Promise<boolean> {
      const body = { platform, target, ...(imageBase64 !== null && { imageBase64 }) };
      const { data } = await call(`${base}/logo/auto`, 'POST', body, signal);
      return LogoReply.parse(data).applied;
    },

    async probeModel(
      model: string,
      idempotencyKey: string,
      signal?: AbortSignal,
    ): Promise<ModelProbeReceipt> {
      const body = parseOrFail(ModelProbe, {
        model,
        contractVersion: DISCOVERY_CONTRACT_VERSION,
        idempotencyKey,
      });
      const { status, data } = await callModel(`${base}/app-discovery/model-probes`, 'POST', body, signal);
      ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
      const receipt = parseOrFail(ModelProbeReceipt, data, 'PROTOCOL_UNSUPPORTED');
      ensure(receipt.model === model, 'PROTOCOL_UNSUPPORTED');
      // When the computer has slept, its repeated request is answered with the first proof, which comes too late then.
      ensure(receipt.expiresAt > serviceNow(), 'AI_TIMEOUT');
      return receipt;
    },

    /** Finds the run that was reserved under a key, whose answer may never have come. */
    async lookup(request: StartLookupRequest, signal?: AbortSignal): Promise<StartLookupReply> {
      const body = parseOrFail(StartLookupRequest, request);
      const { status, data } = await call(`${base}/app-discovery/runs/lookup`, 'POST', body, signal);
      ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
      const reply = parseOrFail(StartLookupReply, data, 'PROTOCOL_UNSUPPORTED');
      ensure(!reply.found || reply.selection.projectId === projectId, 'PROTOCOL_UNSUPPORTED');
      return reply;
    },

    /** Reserves a run. */
    async submit(given: DiscoveryReservationRequest, signal?: AbortSignal): Promise<DiscoveryReservation> {
      const request = parseRequest(given);
      const capabilities = await call(`${base}/app-discovery/capabilities`, 'GET', undefined, signal);
      const { data: server } = DiscoveryCapabilityReply.safeParse(capabilities.data);
      if (!server) throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED', ['serverCompatibility']);

      const { replaceExistingDiscovery, ...others } = request;
      const canReplace = server.supportsDeviceReplacement === true;
      const body = canReplace ? request : others;
      try {
        const { status, data } = await call(`${base}/app-discovery/runs`, 'POST', body, signal);
        const reservation = parseOrFail(DiscoveryReservation, data, 'PROTOCOL_UNSUPPORTED');
        const { run, created, agentId } = reservation;
        ensure(
          status === (created ? 201 : 200) &&
            run.projectId === projectId &&
            agentId === request.agentId &&
            run.packageSnapshot === request.packageSnapshot &&
            run.selectedModel === request.selectedModel,
          'PROTOCOL_UNSUPPORTED',
        );
        return reservation;
      } catch (error) {
        const isBusy = error instanceof DiscoveryContractError && error.code === 'DEVICE_BUSY';
        if (!isBusy || !replaceExistingDiscovery || canReplace) throw error;
        throw new DiscoveryContractError('DEVICE_BUSY', ['deviceId', 'serverCompatibility'], {
          cause: error,
        });
      }
    },
  };
}

export type DiscoveryStart = BoundUserApi<ReturnType<typeof createDiscoveryStart>>;

/** Names the fields that don't fit, as the start form points at them. */
function parseRequest(given: DiscoveryReservationRequest): DiscoveryReservationRequest {
  const result = DiscoveryReservationRequest.safeParse(given);
  if (result.success) return result.data;
  const paths = result.error.issues.map(({ path }) => String(path[0] ?? 'startRequest'));
  throw new DiscoveryContractError('INPUT_INVALID', [...new Set(paths)]);
}
