import { WebEvidenceAccess, WebEvidenceList } from '../../../../shared/contracts/web-runs/web-evidence.ts';
import {
  type WebRunCancelRequest,
  WebRunContext,
  WebRunList,
  WebRunView,
} from '../../../../shared/contracts/web-runs/web-run.ts';
import { api } from '../service-calls.ts';
import { parseReply } from './parse-reply.ts';
import { WebRunApplyReply, WebRunReviewReply, WebRunReviewView } from './web-review-records.ts';
import { WebRunApplyRequest, WebRunReviewRequest } from './web-review-requests.ts';

const runsPath = (projectId: string) => `/projects/${encodeURIComponent(projectId)}/automation-runs`;
const runPath = (projectId: string, runId: string, place = '') =>
  `${runsPath(projectId)}/${encodeURIComponent(runId)}${place}`;

export const fetchWebRuns = (
  projectId: string,
  filter: { recordId: string; beforeId?: string | undefined },
  signal?: AbortSignal,
) => parseReply(WebRunList, api.get(runsPath(projectId), filter, { signal }));

/** The run as it is now, with the next events after those that are known. */
export const fetchWebRunView = (projectId: string, runId: string, afterSequence = 0, signal?: AbortSignal) =>
  parseReply(WebRunView, api.get(runPath(projectId, runId), { afterSequence, limit: 100 }, { signal }));

export const cancelWebRun = (projectId: string, runId: string, request: WebRunCancelRequest) =>
  parseReply(WebRunView, api.post(runPath(projectId, runId, '/cancel'), request));

export const fetchWebRunContext = (projectId: string, runId: string, signal?: AbortSignal) =>
  parseReply(WebRunContext, api.get(runPath(projectId, runId, '/context'), undefined, { signal }));

/** The screenshots of a run, or of one step of its test case. */
export async function fetchWebRunEvidence(
  projectId: string,
  runId: string,
  signal?: AbortSignal,
  sourceStepId?: string,
): Promise<WebEvidenceList> {
  const path = runPath(projectId, runId, '/evidence');
  const list = await parseReply(WebEvidenceList, api.get(path, { sourceStepId }, { signal }));
  if (sourceStepId && list.sourceStepId !== sourceStepId) throw new Error('EVIDENCE_STEP_SCOPE_MISMATCH');
  return list;
}

export const fetchWebEvidenceAccess = (
  projectId: string,
  runId: string,
  artifactId: string,
  signal?: AbortSignal,
) => {
  const path = runPath(projectId, runId, `/evidence/${encodeURIComponent(artifactId)}/access`);
  return parseReply(WebEvidenceAccess, api.get(path, undefined, { signal, skipRetry: true }));
};

export const fetchWebRunReviewPage = (
  projectId: string,
  runId: string,
  beforeReviewVersion?: number,
  signal?: AbortSignal,
) =>
  parseReply(
    WebRunReviewView,
    api.get(runPath(projectId, runId, '/review'), { beforeReviewVersion }, { signal }),
  );

export async function submitWebRunReview(projectId: string, runId: string, request: WebRunReviewRequest) {
  const body = WebRunReviewRequest.parse(request);
  return parseReply(WebRunReviewReply, api.post(runPath(projectId, runId, '/review'), body));
}

export async function applyWebRunResult(projectId: string, runId: string, request: WebRunApplyRequest) {
  const body = WebRunApplyRequest.parse(request);
  return parseReply(WebRunApplyReply, api.post(runPath(projectId, runId, '/apply-result'), body));
}
