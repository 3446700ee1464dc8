import { z } from 'zod';
import type { DesktopBridge } from '../../../../shared/contracts/channels/desktop-bridge.ts';
import { AiTracePage, AiTraceQuery } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  type DiscoveryPreview,
  PreviewReadRequest,
  PreviewReadResponse,
} from '../../../../shared/contracts/discovery/discovery-preview.ts';
import {
  DiscoveryAnswerRequest,
  DiscoveryCancelRequest,
  DiscoveryExplorationResumeRequest,
  DiscoveryProjectQuery,
  DiscoveryResumeRequest,
  DiscoveryRunRef,
  DiscoveryStartRequest,
  WaitingResumeRequest,
} from '../../../../shared/contracts/discovery/discovery-requests.ts';
import { DiscoveryRunSummary } from '../../../../shared/contracts/discovery/discovery-run.ts';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { createModelProbe, type ModelProbeReply } from '../model-probes/model-probe.ts';
import { desktopApi } from '../service-calls.ts';
import { readDiscoveryAvailability } from './discovery-availability.ts';
import { callDiscoveryBridge, parseOr } from './discovery-bridge.ts';
import { DiscoveryResults } from './discovery-results.ts';

/** Not strict, as the service may add fields. */
const ModelList = z.object({
  models: z
    .array(
      z.object({
        id: z.string(),
        name: z.string(),
        provider: z.string(),
        imageSupport: z.enum(['SUPPORTED', 'UNSUPPORTED', 'UNKNOWN']),
      }),
    )
    .max(5000),
  defaultModel: z.string().nullable(),
});

const ModelProbe = z.object({
  model: z.string(),
  actualModel: z.string(),
  contractVersion: z.literal('1'),
  expiresAt: z.number(),
  probeId: z.string().min(1).max(4096),
}) satisfies z.ZodType<ModelProbeReply>;

/** A reply about something else than was asked for is as useless as a broken one. */
function ensureEcho(isEcho: boolean): void {
  if (!isEcho) throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
}

const isOfRun = (reply: { projectId: string | null; runId: string | null }, asked: DiscoveryRunRef) =>
  reply.projectId === asked.projectId && reply.runId === asked.runId;

/** A command to a run. The answer has to be about the same run. */
const commandTo =
  <Request extends DiscoveryRunRef>(
    schema: z.ZodType<Request>,
    call: (bridge: DesktopBridge, request: Request) => Promise<unknown>,
  ) =>
  async (request: Request): Promise<DiscoveryState> => {
    const state = await callDiscoveryBridge(schema, request, call);
    ensureEcho(isOfRun(state, request));
    return state;
  };

async function get(projectId: string, route: string, signal?: AbortSignal, params?: AiTraceQuery) {
  const path = `/projects/${encodeURIComponent(projectId)}/app-discovery${route}`;
  return (await desktopApi.get<unknown>(path, params, { signal })).data;
}

const runRoute = (runId: string) => `/runs/${encodeURIComponent(runId)}`;

/**
 * Explorations for the pages. The main process knows the device and the current run, the service the run's record and
 * its results. A reply that breaks the contract is refused as a whole.
 */
export const discoveryClient = {
  async results(projectId: string, runId: string, signal?: AbortSignal): Promise<DiscoveryResults> {
    const reply = await get(projectId, `${runRoute(runId)}/results`, signal);
    const results = parseOr('PROTOCOL_UNSUPPORTED', DiscoveryResults, reply);
    ensureEcho(isOfRun(results.run, { projectId, runId }));
    return results;
  },

  async traces(
    projectId: string,
    runId: string,
    query: z.input<typeof AiTraceQuery>,
    signal?: AbortSignal,
  ): Promise<AiTracePage> {
    const run = parseOr('INPUT_INVALID', DiscoveryRunRef, { projectId, runId });
    const asked = parseOr('INPUT_INVALID', AiTraceQuery, query);
    const reply = await get(projectId, `${runRoute(runId)}/ai-traces`, signal, asked);
    signal?.throwIfAborted();
    const page = parseOr('PROTOCOL_UNSUPPORTED', AiTracePage, reply);
    const isNextPage = page.afterSequence === asked.afterSequence && page.events.length <= asked.limit;
    ensureEcho(isOfRun(page, run) && isNextPage);
    return page;
  },

  /** Answers `unchanged` while there is nothing newer than the revision that was named. */
  async preview(request: PreviewReadRequest): Promise<DiscoveryPreview | null | 'unchanged'> {
    const asked = parseOr('INPUT_INVALID', PreviewReadRequest, request);
    const answer = await getDesktopBridge().getDiscoveryPreview(asked);
    const reply = parseOr('PROTOCOL_UNSUPPORTED', PreviewReadResponse, answer);
    if (!reply.success) throw new DiscoveryContractError(reply.error.code);
    ensureEcho(isOfRun(reply, asked));
    return reply.unchanged ? 'unchanged' : reply.preview;
  },

  availability: readDiscoveryAvailability,

  models: async (projectId: string, signal?: AbortSignal) =>
    ModelList.parse(await get(projectId, '/models', signal)),

  /** Proves that the model answers, which may cost something. */
  async probe(projectId: string, model: string, signal?: AbortSignal): Promise<ModelProbeReply> {
    const body = { model, contractVersion: '1', idempotencyKey: crypto.randomUUID() } as const;
    const probe = ModelProbe.parse(await createModelProbe(projectId, body, signal));
    ensureEcho(probe.model === model && probe.expiresAt > serviceNow());
    return probe;
  },

  async run(projectId: string, runId: string, signal?: AbortSignal): Promise<DiscoveryRunSummary> {
    const run = DiscoveryRunSummary.parse(await get(projectId, runRoute(runId), signal));
    if (!isOfRun(run, { projectId, runId }) || !run.isOwner) throw new DiscoveryContractError('FORBIDDEN');
    return run;
  },

  async read(query: DiscoveryProjectQuery): Promise<DiscoveryState> {
    const state = await callDiscoveryBridge(DiscoveryProjectQuery, query, (bridge, request) =>
      bridge.getDiscoveryState(request),
    );
    ensureEcho(state.projectId === null || state.projectId === query.projectId);
    return state;
  },

  async start(request: DiscoveryStartRequest): Promise<DiscoveryState> {
    const state = await callDiscoveryBridge(DiscoveryStartRequest, request, (bridge, checked) =>
      bridge.startDiscovery(checked),
    );
    ensureEcho(state.projectId === request.selection.projectId);
    return state;
  },

  cancel: commandTo(DiscoveryCancelRequest, (bridge, request) => bridge.cancelDiscovery(request)),
  answer: commandTo(DiscoveryAnswerRequest, (bridge, request) => bridge.answerDiscovery(request)),
  resumeWaiting: commandTo(WaitingResumeRequest, (bridge, request) => bridge.resumeDiscoveryWaiting(request)),
  resumeExploration: commandTo(DiscoveryExplorationResumeRequest, (bridge, request) =>
    bridge.resumeDiscoveryExploration(request),
  ),
  resumeAssets: commandTo(DiscoveryResumeRequest, (bridge, request) => bridge.resumeDiscoveryAssets(request)),
};
