import { AxiosError, type AxiosResponse } from 'axios';
import { apiClient } from '../../transport/api-client.ts';
import type { ApiEnvelope } from '../../transport/require-data.ts';
import type { AiTestCaseDraftRequest, AiTestCaseDraftResult } from './ai-draft-records.ts';
import { type AiDraftProgress, parseDraftProgress } from './draft-progress.ts';

/** How long a model may take. */
export const AI_REQUEST_TIMEOUT = 130_000;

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
  const response = await apiClient.post<Reply | string>(
    `/projects/${projectId}/ai-testcase-drafts`,
    { ...body, streamProgress: true },
    { timeout: AI_REQUEST_TIMEOUT, signal, responseType: 'text', onTextProgress: report },
  );
  const { data } = response;
  if (typeof data !== 'string') return data;
  report(data);
  return readResult(data, response);
}

function readResult(text: string, response: AxiosResponse): Reply {
  const lines = text
    .trim()
    .split('\n')
    .map((line): Line => JSON.parse(line));
  const result = lines.findLast(({ type }) => type === 'result');
  if (!result) {
    const data = { messageKey: 'api.error.ai.invalidResponse' };
    throw failure('Incomplete AI progress response', { ...response, status: 502, data, headers: {} });
  }
  const { status, body } = result;
  if (status >= 400) throw failure('AI generation failed', { ...response, status, data: body });
  return body;
}

function failure(message: string, response: AxiosResponse): AxiosError {
  const code = response.status >= 500 ? AxiosError.ERR_BAD_RESPONSE : AxiosError.ERR_BAD_REQUEST;
  return new AxiosError(message, code, response.config, undefined, response);
}
