import { apiClient } from '../../transport/api-client.ts';
import type { ApiRequest } from '../../transport/api-request.ts';
import { noteFailedRequest } from '../../transport/failed-request.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import type { ApiEnvelope } from '../../transport/require-data.ts';
import type { AiTestCaseDraftRequest, AiTestCaseDraftResult } from './ai-draft-records.ts';
import { type AiDraftProgress, parseDraftProgress } from './draft-progress.ts';

type Reply = ApiEnvelope<AiTestCaseDraftResult>;
type Line = { type: string; status: number; body: Reply };

/** Has drafts written, and tells how far the service is while it writes them. */
export async function requestAiTestCaseDrafts(
  projectId: string,
  body: AiTestCaseDraftRequest,
  signal: AbortSignal,
  onProgress: (progress: AiDraftProgress) => void,
): Promise<Reply> {
  const report = (text: string) => {
    const progress = parseDraftProgress(text);
    if (progress) onProgress(progress);
  };
  const request: ApiRequest = {
    method: 'POST',
    path: `/projects/${projectId}/ai-testcase-drafts`,
    body: { ...body, streamProgress: true },
    signal,
    onTextProgress: report,
  };
  const reply = await apiClient(request);
  if (typeof reply.data !== 'string') return reply.data as Reply;
  report(reply.data);
  const result = findResult(reply.data);
  if (result && result.status < 400) return result.body;

  const failure = result
    ? new RequestFailure('AI generation failed', { ...reply, status: result.status, data: result.body })
    : new RequestFailure('Incomplete AI progress response', {
        status: 502,
        data: {
          messageKey: 'api.error.ai.invalidResponse',
        },
      });
  noteFailedRequest(failure, request);
  throw failure;
}

const findResult = (text: string): Line | undefined =>
  text
    .trim()
    .split('\n')
    .map((line): Line => JSON.parse(line))
    .findLast(({ type }) => type === 'result');
