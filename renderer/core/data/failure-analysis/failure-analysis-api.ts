import { z } from 'zod';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import { ScopeId, Uuid } from '../../../../shared/contracts/primitives.ts';
import { desktopApiClient } from '../../transport/api-client.ts';
import type { ApiRequest } from '../../transport/api-request.ts';
import {
  FailureAnalysisContext,
  FailureAnalysisPreview,
  FailureAnalysisRecord,
  FailureAnalysisRequest,
} from './failure-analysis-records.ts';

const PreviewQuery = FailureAnalysisContext.extend({ cursor: Uuid.optional() });
const ResultQuery = z.strictObject({ projectId: ScopeId, analysisId: Uuid });

const analysesPath = (runId: string) => `/mobile-automation/runs/${runId}/failure-analysis`;

/** The AI's analyses of failed attempts. A reply that doesn't fit the question fails as a whole. */
export const failureAnalysisApi = {
  async preview(query: z.input<typeof PreviewQuery>, signal?: AbortSignal): Promise<FailureAnalysisPreview> {
    const { runId, ...params } = checkInput(PreviewQuery, query);
    const { cursor } = params;
    const { data } = await exchange(FailureAnalysisPreview, {
      method: 'GET',
      path: analysesPath(runId),
      query: params,
      signal,
    });
    const isNextPage =
      !cursor || (data.nextCursor !== cursor && data.recentAnalyses.every(({ id }) => id !== cursor));
    if (!isNextPage || !isOfContext(data, query)) throw protocolFault();
    return data;
  },

  async request(request: FailureAnalysisRequest, signal?: AbortSignal): Promise<FailureAnalysisRecord> {
    const { runId, ...body } = checkInput(FailureAnalysisRequest, request);
    const { status, data } = await exchange(FailureAnalysisRecord, {
      method: 'POST',
      path: analysesPath(runId),
      body,
      signal,
    });
    const isAnswer =
      (status === 202) === (data.status === 'PROCESSING') &&
      isOfContext(data, request) &&
      data.selectedModel === body.model &&
      data.evidenceHash === body.expectedEvidenceHash;
    if (!isAnswer) throw protocolFault();
    return data;
  },

  async result(query: z.input<typeof ResultQuery>, signal?: AbortSignal): Promise<FailureAnalysisRecord> {
    const { projectId, analysisId } = checkInput(ResultQuery, query);
    const path = `/mobile-automation/failure-analyses/${analysisId}`;
    const { data } = await exchange(FailureAnalysisRecord, {
      method: 'GET',
      path,
      query: { projectId },
      signal,
    });
    if (data.projectId !== projectId || data.id !== analysisId) throw protocolFault();
    return data;
  },
};

/** Whether a reply is about this attempt, in this language. */
export const isOfContext = (reply: FailureAnalysisContext, asked: FailureAnalysisContext): boolean =>
  reply.projectId === asked.projectId &&
  reply.runId === asked.runId &&
  reply.attemptId === asked.attemptId &&
  reply.locale === asked.locale;

export const protocolFault = () => new DiscoveryContractError('PROTOCOL_UNSUPPORTED');

function checkInput<Output>(schema: z.ZodType<Output>, input: unknown): Output {
  const checked = schema.safeParse(input);
  if (checked.success) return checked.data;
  const paths = checked.error.issues.map(({ path }) => path.join('.'));
  throw new DiscoveryContractError('INPUT_INVALID', paths);
}

/** Takes 200, and for a request also 202, which says that the analysis goes on. */
async function exchange<Data>(schema: z.ZodType<Data>, request: ApiRequest) {
  const { status, data: reply } = await desktopApiClient(request);
  const isExpected = status === 200 || (status === 202 && request.method === 'POST');
  const envelope = z.strictObject({ code: z.literal(status), data: schema }).safeParse(reply);
  if (!isExpected || !envelope.success) throw protocolFault();
  return { status, data: envelope.data.data };
}
