/*
 * Turns the operations on a project's web runs into HTTP calls and checks both directions:
 * requests pass their schema before they are sent, and replies before they are returned. All of it
 * goes through one `call` bound to the user's context, with `post` and `postLive` differing in
 * their time limit. A run is created, claimed, kept alive by heartbeats and events, and can be
 * read or cancelled by its id; events left over from a finished run go through `replayEvents`.
 */
import { z } from 'zod';
import { ScopeId } from '../../../shared/contracts/primitives.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunCancelRequest, WebRunView } from '../../../shared/contracts/web-runs/web-run.ts';
import type { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import {
  LocalTargetRegistration,
  LocalTargetRegistrationReply,
  WebRunAck,
  WebRunClaim,
  WebRunCreateRequest,
  WebRunEventBatch,
  WebRunGrant,
} from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import type { BoundUserContext } from '../../core/session/bound-user-api.ts';
import { RejectedRequestError } from './rejected-request-error.ts';
import { createServiceCall, LIVE_CALL_LIMIT_MS } from './service-call.ts';
import { uploadEvidence } from './upload-evidence.ts';

/** For events of a run that is over, the service only confirms that it has recorded them. */
const ReplayAck = z.strictObject({
  ...WebRunAck.shape,
  metadataOnly: z.literal(true),
  continueExecution: z.literal(false),
});

/** Where a computer presents itself, nothing but the project can be missing. */
function refuseMissingProject(error: unknown): never {
  // Only a 404 is rebuilt, with the second argument set; other errors pass through as they are.
  throw error instanceof RejectedRequestError && error.status === 404
    ? new RejectedRequestError(404, true)
    : error;
}

/** What a computer tells and asks the service about a project's web runs. */
export function createWebRunServerClient(projectId: string, context: BoundUserContext) {
  // A malformed project id throws here, before there is a client at all. Encoding keeps an id
  // within its own segment of the path.
  const project = `/api/projects/${encodeURIComponent(ScopeId.parse(projectId))}`;
  const runPath = (runId: string, rest = '') =>
    `${project}/automation-runs/${encodeURIComponent(ScopeId.parse(runId))}${rest}`;
  const call = createServiceCall(context);
  // `status` is left out when it isn't given, rather than passed as undefined. `create` gives 202.
  const post = (path: string, body: unknown, status?: number) =>
    call(path, { method: 'POST', body, ...(status && { status }) });
  // For `heartbeat` and `events`, which belong to a run in progress. `replayEvents` posts to the
  // same path as `events` but without this limit.
  const postLive = (path: string, body: unknown) =>
    call(path, { method: 'POST', body, limitMs: LIVE_CALL_LIMIT_MS });

  return {
    async register(localTargetId: string, evidence = false): Promise<LocalTargetRegistrationReply> {
      // Without evidence the field is absent, not false or zero.
      const body = { localTargetId, ...(evidence && { evidenceProtocolVersion: 1 }) };
      const target = LocalTargetRegistration.parse(body);
      const reply = await post(`${project}/web-local-targets`, target).catch(refuseMissingProject);
      // A reply of another shape, even one with an extra field, means that the two sides don't
      // speak the same protocol, so it gets that code instead of a schema error.
      const { data } = LocalTargetRegistrationReply.safeParse(reply);
      if (!data) throw new LocalWebBoundaryError('PROTOCOL_UNSUPPORTED');
      return data;
    },

    create: async (request: WebRunCreateRequest): Promise<WebRunView> =>
      WebRunView.parse(await post(`${project}/automation-runs`, WebRunCreateRequest.parse(request), 202)),

    /** Also returns when the request was sent, as the time that the grant gives counts from then. */
    async claim(
      runId: string,
      claim: WebRunClaim,
    ): Promise<{ grant: WebRunGrant; requestStartedAt: number }> {
      // Must be read before the request: taken afterwards, it would leave out the travel time and
      // make the grant seem to last longer than it does. `performance.now()` doesn't jump when the
      // system clock is set.
      const requestStartedAt = performance.now();
      const reply = await post(runPath(runId, '/claim'), WebRunClaim.parse(claim));
      return { grant: WebRunGrant.parse(reply), requestStartedAt };
    },

    uploadEvidence: (runId: string, stepId: string | null, image: Buffer, signal: AbortSignal) =>
      uploadEvidence({ runPath: runPath(runId), projectId, runId, stepId, image, signal }, call, context),

    heartbeat: async (runId: string): Promise<WebRunAck> =>
      WebRunAck.parse(await postLive(runPath(runId, '/heartbeat'), {})),

    events: async (runId: string, events: WebRunEvent[]): Promise<WebRunAck> =>
      WebRunAck.parse(await postLive(runPath(runId, '/events'), WebRunEventBatch.parse({ events }))),

    async replayEvents(runId: string, events: WebRunEvent[]): Promise<WebRunAck> {
      // `recovery` marks the batch as a replay, and `ReplayAck` then refuses an answer that would
      // let the run go on.
      const batch = WebRunEventBatch.parse({ events, recovery: true });
      return ReplayAck.parse(await post(runPath(runId, '/events'), batch));
    },

    async cancel(runId: string, expectedVersion: number, idempotencyKey: string): Promise<WebRunView> {
      // The caller supplies the key, so a repeated cancel can carry the same one.
      const body = WebRunCancelRequest.parse({ expectedVersion, idempotencyKey });
      return WebRunView.parse(await post(runPath(runId, '/cancel'), body));
    },

    read: async (runId: string): Promise<WebRunView> =>
      WebRunView.parse(await call(runPath(runId), { method: 'GET' })),
  };
}

export type WebRunServerClient = ReturnType<typeof createWebRunServerClient>;
