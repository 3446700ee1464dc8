import { z } from 'zod';
import { ScopeId, Sha256Hex, Uuid } from '../../../shared/contracts/primitives.ts';
import { isDistinct, rule } from '../../../shared/contracts/record-rule.ts';
import { WebRunClaim, WebRunCreateRequest } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { normalizeServerOrigin } from '../../core/session/server-origin.ts';
import { BrowserWorkerPlan } from '../browser/browser-worker-plan.ts';
import { OwnedProcessIdentity } from '../browser/owned-process-identity.ts';
import { eventDeliveryFields, isWithoutGaps } from './event-delivery.ts';

export const MAX_OUTBOXES = 20;
export const MAX_PENDING_EVENTS = 2000;
export const MAX_SERVERS = 100;

function isNormalizedOrigin(text: string): boolean {
  try {
    return normalizeServerOrigin(text) === text;
  } catch {
    return false;
  }
}
const NormalizedServerOrigin = z.string().refine(isNormalizedOrigin);

/** The id by which one server knows this computer, and the secret that proves it. */
const LocalTargetProof = z.strictObject({
  serverUrl: NormalizedServerOrigin,
  localTargetId: Uuid,
  proof: Sha256Hex,
});

/** The login and the agent that started a run; nobody else may deliver its events. */
export const RecoveryBinding = z.strictObject({ sessionBinding: Uuid, agentId: ScopeId });
export type RecoveryBinding = z.infer<typeof RecoveryBinding>;

const ownerFields = { serverUrl: NormalizedServerOrigin, userId: ScopeId, projectId: ScopeId };

export const WebRunJournalEntry = z.strictObject({
  ...ownerFields,
  request: WebRunCreateRequest,
  phase: z.enum(['CREATE_INTENT', 'CLAIM_INTENT', 'RESOURCES_POSSIBLE', 'RESOURCES_CLOSED']),
  runId: ScopeId.nullable(),
  claim: WebRunClaim.nullable(),
  inputHash: Sha256Hex.nullable(),
  recoveryBinding: RecoveryBinding.nullable().default(null),
  /** The service knows that nothing of the run is left here. */
  cleanupAcknowledged: z.boolean().default(false),
  browserProcess: OwnedProcessIdentity.nullable().default(null),
  browserWorker: BrowserWorkerPlan.nullable().default(null),
  ...eventDeliveryFields,
});
export type WebRunJournalEntry = z.infer<typeof WebRunJournalEntry>;

/** Events of a closed run that the service does not have yet. */
export const WebRunOutbox = z
  .strictObject({
    schemaVersion: z.literal(1),
    id: Uuid,
    ...ownerFields,
    localTargetId: Uuid,
    runId: ScopeId,
    executionToken: Sha256Hex,
    binding: RecoveryBinding.nullable(),
    ...eventDeliveryFields,
  })
  .check(rule((outbox) => outbox.pendingEvents.length > 0 && isWithoutGaps(outbox)));
export type WebRunOutbox = z.infer<typeof WebRunOutbox>;

const JournalDocument = z.strictObject({
  schemaVersion: z.literal(2),
  installationId: Uuid,
  outboxes: z.array(WebRunOutbox).max(MAX_OUTBOXES).default([]),
  proofs: z.array(LocalTargetProof).max(MAX_SERVERS),
  active: WebRunJournalEntry.nullable(),
});
export type WebRunJournalFile = z.infer<typeof JournalDocument>;

export const countPendingEvents = (deliveries: readonly { pendingEvents: readonly unknown[] }[]) =>
  deliveries.reduce((count, { pendingEvents }) => count + pendingEvents.length, 0);

export const WebRunJournalFile = JournalDocument.check(
  rule(({ proofs }) => isDistinct(proofs.map(({ serverUrl }) => serverUrl))),
  rule(({ outboxes }) => isDistinct(outboxes.map(({ id }) => id))),
  rule(({ outboxes }) => isDistinct(outboxes.map(({ serverUrl, runId }) => `${serverUrl} ${runId}`))),
  rule(
    ({ outboxes, active }) =>
      countPendingEvents(active ? [active, ...outboxes] : outboxes) <= MAX_PENDING_EVENTS,
  ),
  rule((file) =>
    file.outboxes.every((outbox) => isKnownTarget(file, outbox.serverUrl, outbox.localTargetId)),
  ),
  rule(
    (file) =>
      !file.active ||
      (isKnownTarget(file, file.active.serverUrl, file.active.request.localTargetId) &&
        isConsistent(file.active)),
  ),
);

const isKnownTarget = ({ proofs }: WebRunJournalFile, serverUrl: string, localTargetId: string) =>
  proofs.some((proof) => proof.serverUrl === serverUrl && proof.localTargetId === localTargetId);

function isConsistent(entry: WebRunJournalEntry): boolean {
  const { phase, browserWorker, browserProcess, runId, claim, cleanupAcknowledged } = entry;
  const isClaimed = runId !== null && claim !== null;
  const isUntouched = browserProcess === null && !browserWorker?.process && !browserWorker?.launchAllowed;
  const fitsPhase = {
    CREATE_INTENT: browserWorker === null && isUntouched,
    CLAIM_INTENT: isClaimed && isUntouched,
    RESOURCES_POSSIBLE: isClaimed && !cleanupAcknowledged,
    RESOURCES_CLOSED: isClaimed,
  };
  return fitsPhase[phase] && isWithoutGaps(entry);
}

/** The first version knew this computer by one id on all servers, and kept no events of closed runs. */
const FirstJournalFile = z.strictObject({
  schemaVersion: z.literal(1),
  localTargetId: Uuid,
  proofs: z.array(LocalTargetProof.omit({ localTargetId: true })).max(MAX_SERVERS),
  active: WebRunJournalEntry.nullable(),
});

/** The present form of a journal that the first version wrote; `undefined` for anything else. */
export function migrateFirstJournal(document: unknown): unknown {
  const { data: first } = FirstJournalFile.safeParse(document);
  if (!first) return undefined;
  const { localTargetId, proofs, active } = first;
  return {
    schemaVersion: 2,
    installationId: localTargetId,
    proofs: proofs.map((proof) => ({ ...proof, localTargetId })),
    active,
  };
}
