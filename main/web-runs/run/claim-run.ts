/*
 * Takes a wanted run from registration to a verified snapshot that can be executed. Registration
 * comes first, so a refusal there leaves no journal entry. After that the journal is written ahead
 * of each call to the service, and the key of its request ties the steps together. A failure on
 * the way throws and leaves the entry for `closeRun` to settle.
 */
import { randomUUID } from 'node:crypto';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunGrant } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { WebRunStartRequest } from '../../../shared/contracts/web-runs/web-run-state.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import type { WebExecutionScope } from '../execution/web-execution-scope.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';
import { RecoveryBinding } from '../journal/web-run-journal-file.ts';
import { verifyRunSnapshot } from '../snapshot/verify-run-snapshot.ts';
import type { WebRunUserControl } from './web-run-user-control.ts';

type RunClaimer = {
  journal: WebRunJournal;
  control: WebRunUserControl;
  credential: ExecutionCredential;
  localTargetId: string;
  /** Fails once the run may not go on. */
  assertCurrent: () => void;
  onCreated: (runId: string) => void;
};

export type ClaimedRun = {
  /** Names the run in the journal. */
  key: string;
  grant: WebRunGrant;
  requestStartedAt: number;
  snapshot: WebRunSnapshot;
  scope: WebExecutionScope;
};

/** Makes this computer a target of the project, has the run created and takes it over. */
export async function claimRun(claimer: RunClaimer, wanted: WebRunStartRequest): Promise<ClaimedRun> {
  const { journal, control, localTargetId, credential, assertCurrent, onCreated } = claimer;
  // The project goes to the journal beside the request, not within it.
  const { projectId, ...content } = wanted;
  await register(claimer, wanted.captureEvidence);

  const { serverUrl, userId, agentId } = credential;
  const { sessionBinding } = control.recoveryIdentity;
  // Begun before the service hears of the run: if the reply to `create` is lost, the cleanup can
  // still name the run by its idempotency key. A binding that does not parse becomes null and does
  // not stop the start.
  const { request } = journal.begin({
    serverUrl,
    userId,
    projectId,
    request: { ...content, localTargetId, idempotencyKey: randomUUID() },
    recoveryBinding: RecoveryBinding.safeParse({ sessionBinding, agentId }).data ?? null,
  });
  const { run } = await control.create(request);
  // Told before the check below, so that the caller knows the run's id even if the start ends
  // there.
  onCreated(run.id);
  assertCurrent();

  const key = request.idempotencyKey;
  // `closeRun` reads the claim's cleanup token from the journal, so the claim is prepared there
  // before the service gets it.
  const { claim } = journal.prepareClaim(key, run.id, run.inputHash);
  if (!claim) throw new LocalWebBoundaryError('INPUT_INVALID');
  const { grant, requestStartedAt } = await control.claim(run.id, claim);
  // A replayed grant is refused even if it names the right run. The hash must be that of the run
  // just created, which also ties the snapshot verified below to it.
  if (grant.replayed || grant.runId !== run.id || grant.inputHash !== run.inputHash) {
    throw new LocalWebBoundaryError('INPUT_INVALID');
  }
  const snapshot = verifyRunSnapshot(grant.snapshot, grant.inputHash);
  const { environment, environmentHash } = snapshot;
  // The environment comes from the verified snapshot, not from what was asked for.
  const scope = {
    serverUrl,
    userId,
    projectId,
    environmentId: environment.id,
    environmentHash,
    localTargetId,
  };
  return { key, grant, requestStartedAt, snapshot, scope };
}

async function register({ control, localTargetId, assertCurrent }: RunClaimer, evidence: boolean) {
  const { evidenceProtocolVersion, busy } = await control.register(localTargetId, evidence);
  if (evidence && evidenceProtocolVersion !== 1) throw new LocalWebBoundaryError('PROTOCOL_UNSUPPORTED');
  // Checked first after the wait, so a run that may no longer go on fails for that reason and not
  // because the target is busy.
  assertCurrent();
  if (busy) throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY');
}
