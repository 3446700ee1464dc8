import { randomBytes, randomUUID } from 'node:crypto';
import { z } from 'zod';
import { ScopeId, Sha256Hex } from '../../../shared/contracts/primitives.ts';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { WebRunCreateRequest } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { normalizeServerOrigin } from '../../core/session/server-origin.ts';
import {
  openSecureStore,
  type SecureFolder,
  type SecureJsonStore,
} from '../../core/storage/secure-json-store.ts';
import { BrowserWorkerPlan } from '../browser/browser-worker-plan.ts';
import { OwnedProcessIdentity } from '../browser/owned-process-identity.ts';
import { contentHash } from '../snapshot/content-hash.ts';
import { afterAcknowledging, lastSequence, MAX_RUN_EVENTS } from './event-delivery.ts';
import { makeRoomForRun } from './make-room-for-run.ts';
import {
  countPendingEvents,
  MAX_OUTBOXES,
  MAX_SERVERS,
  migrateFirstJournal,
  type RecoveryBinding,
  WebRunJournalEntry,
  WebRunJournalFile,
  type WebRunOutbox,
} from './web-run-journal-file.ts';

export type LocalTargetIdentity = Readonly<{ localTargetId: string; targetProof: string }>;

type RunStart = Pick<WebRunJournalEntry, 'serverUrl' | 'userId' | 'projectId' | 'request'> & {
  recoveryBinding: RecoveryBinding | null;
};

const StoredJournal = z.preprocess(
  (document) => migrateFirstJournal(document) ?? document,
  WebRunJournalFile,
);

const newSecret = () => randomBytes(32).toString('hex');

/**
 * Records what a run is about to do before it does it, so that a crash at any moment leaves word of what may be left.
 * Nothing is cached, and `key` names the run's create request in every call.
 */
export class WebRunJournal {
  readonly #store: SecureJsonStore;

  constructor(store: SecureJsonStore) {
    this.#store = store;
  }

  read(): WebRunJournalFile {
    if (this.#store.hasValue()) this.#assertAvailable();
    return (
      this.#store.read(StoredJournal) ?? {
        schemaVersion: 2,
        installationId: randomUUID(),
        proofs: [],
        outboxes: [],
        active: null,
      }
    );
  }

  /** The id by which a server knows this computer, with its proof. Both are made at the first use. */
  identity(serverUrl: string): LocalTargetIdentity {
    this.#assertAvailable();
    const origin = normalizeServerOrigin(serverUrl);
    const file = this.read();
    let known = file.proofs.find((proof) => proof.serverUrl === origin);
    if (!known) {
      if (file.proofs.length >= MAX_SERVERS) throw new LocalWebBoundaryError('CREDENTIAL_LIMIT');
      known = { serverUrl: origin, localTargetId: randomUUID(), proof: newSecret() };
      this.#store.save({ ...file, proofs: [...file.proofs, known] });
    }
    return Object.freeze({ localTargetId: known.localTargetId, targetProof: known.proof });
  }

  current(): WebRunJournalEntry | null {
    return this.read().active;
  }

  begin({ recoveryBinding, projectId, serverUrl, userId, request }: RunStart): WebRunJournalEntry {
    const { localTargetId } = this.identity(serverUrl);
    const file = this.read();
    if (file.active) throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY');
    const outboxes = makeRoomForRun(file.outboxes, recoveryBinding);
    const checked = WebRunCreateRequest.parse(request);
    accept(checked.localTargetId === localTargetId);
    const active = WebRunJournalEntry.parse({
      serverUrl,
      userId,
      projectId,
      request: checked,
      recoveryBinding,
      phase: 'CREATE_INTENT',
      runId: null,
      claim: null,
      inputHash: null,
      acknowledgedSequence: 0,
      pendingEvents: [],
    });
    this.#store.save({ ...file, outboxes, active });
    return active;
  }

  prepareClaim(key: string, runId: string, inputHash: string): WebRunJournalEntry {
    const claimed = { runId: ScopeId.parse(runId), inputHash: Sha256Hex.parse(inputHash) };
    return this.mutate(key, (entry) => {
      accept(entry.phase === 'CREATE_INTENT' && entry.runId === null);
      const claim = { claimKey: randomUUID(), executionToken: newSecret(), cleanupToken: newSecret() };
      return { ...claimed, claim, phase: 'CLAIM_INTENT' };
    });
  }

  resourcesPossible(key: string): WebRunJournalEntry {
    return this.mutate(key, ({ phase }) => {
      accept(phase === 'CLAIM_INTENT');
      return { phase: 'RESOURCES_POSSIBLE' };
    });
  }

  prepareBrowserWorker(key: string, plan: BrowserWorkerPlan): WebRunJournalEntry {
    const browserWorker = BrowserWorkerPlan.parse(plan);
    return this.mutate(key, (entry) => {
      accept(entry.phase === 'CLAIM_INTENT' && entry.browserWorker === null);
      accept(browserWorker.process === null && !browserWorker.launchAllowed);
      return { browserWorker };
    });
  }

  recordBrowserWorker(key: string, identity: OwnedProcessIdentity): WebRunJournalEntry {
    const process = OwnedProcessIdentity.parse(identity);
    return this.mutate(key, ({ phase, browserWorker }) => {
      accept(phase === 'RESOURCES_POSSIBLE' && browserWorker?.process === null);
      accept(browserWorker.nonce === process.nonce);
      return { browserWorker: { ...browserWorker, process } };
    });
  }

  allowBrowserLaunch(key: string): WebRunJournalEntry {
    return this.mutate(key, ({ phase, browserWorker }) => {
      accept(phase === 'RESOURCES_POSSIBLE' && !!browserWorker?.process && !browserWorker.launchAllowed);
      return { browserWorker: { ...browserWorker, launchAllowed: true } };
    });
  }

  recordBrowserProcess(key: string, identity: OwnedProcessIdentity): WebRunJournalEntry {
    const browserProcess = OwnedProcessIdentity.parse(identity);
    return this.mutate(key, (entry) => {
      accept(entry.phase === 'RESOURCES_POSSIBLE' && entry.browserProcess === null);
      return { browserProcess };
    });
  }

  resourcesClosed(key: string): WebRunJournalEntry {
    return this.mutate(key, ({ phase }) => {
      accept(phase === 'RESOURCES_POSSIBLE' || phase === 'RESOURCES_CLOSED');
      return { phase: 'RESOURCES_CLOSED' };
    });
  }

  /** Takes the same event twice, as whoever enqueued it may not have learned that it worked. */
  enqueue(key: string, event: WebRunEvent): WebRunJournalEntry {
    const checked = WebRunEvent.parse(event);
    return this.mutate(key, (entry) => {
      const { phase, pendingEvents } = entry;
      accept(phase === 'RESOURCES_POSSIBLE');
      const known = pendingEvents.find(({ sequence }) => sequence === checked.sequence);
      if (known && contentHash(known) === contentHash(checked)) return {};
      accept(checked.sequence === lastSequence(entry) + 1 && pendingEvents.length < MAX_RUN_EVENTS);
      return { pendingEvents: [...pendingEvents, checked] };
    });
  }

  acknowledge(key: string, sequence: number): WebRunJournalEntry {
    return this.mutate(key, (entry) => afterAcknowledging(entry, sequence));
  }

  cleanupAcknowledged(key: string): WebRunJournalEntry {
    return this.mutate(key, ({ phase }) => {
      accept(phase !== 'RESOURCES_POSSIBLE', 'CLEANUP_UNCONFIRMED');
      return { cleanupAcknowledged: true };
    });
  }

  /** Closes the run; what the service does not have yet of its events goes to an outbox. */
  confirmed(key: string): void {
    const file = this.read();
    const { active, outboxes } = file;
    accept(active?.request.idempotencyKey === key, 'CLEANUP_UNCONFIRMED');
    accept(active.phase !== 'RESOURCES_POSSIBLE', 'CLEANUP_UNCONFIRMED');
    const left = active.pendingEvents.length > 0 ? [toOutbox(active)] : [];
    accept(outboxes.length + left.length <= MAX_OUTBOXES, 'CLEANUP_UNCONFIRMED');
    this.#store.save({ ...file, outboxes: [...outboxes, ...left], active: null });
  }

  outboxes(): WebRunOutbox[] {
    return this.read().outboxes;
  }

  /** Whether a run of this agent isn't closed yet, or has events that nobody else may bring to the service. */
  hasUnsent(agentId: string): boolean {
    const { active, outboxes } = this.read();
    return (
      active?.recoveryBinding?.agentId === agentId ||
      outboxes.some(({ binding }) => binding?.agentId === agentId)
    );
  }

  pendingMetadata(): { events: number; runs: number } {
    const { active, outboxes } = this.read();
    return { events: countPendingEvents(active ? [active, ...outboxes] : outboxes), runs: outboxes.length };
  }

  acknowledgeOutbox(id: string, sequence: number): void {
    const file = this.read();
    const outbox = file.outboxes.find((candidate) => candidate.id === id);
    accept(outbox !== undefined);
    const rest = { ...outbox, ...afterAcknowledging(outbox, sequence) };
    const outboxes = file.outboxes
      .map((candidate) => (candidate === outbox ? rest : candidate))
      .filter(({ pendingEvents }) => pendingEvents.length > 0);
    this.#store.save({ ...file, outboxes });
  }

  /** Also removes a journal that cannot be read. Fails while the keychain is locked. */
  clear(): void {
    if (this.#store.hasValue()) this.#assertAvailable();
    this.#store.clear();
  }

  /** Changes the fields that `change` returns; when it refuses, nothing is written. */
  mutate(
    key: string,
    change: (entry: WebRunJournalEntry) => Partial<WebRunJournalEntry>,
  ): WebRunJournalEntry {
    const file = this.read();
    accept(file.active?.request.idempotencyKey === key, 'ACCESS_REVOKED');
    const active = { ...file.active, ...change(file.active) };
    this.#store.save({ ...file, active });
    return active;
  }

  #assertAvailable(): void {
    if (!this.#store.available()) throw new LocalWebBoundaryError('SECURE_STORAGE_UNAVAILABLE');
  }
}

export const openWebRunJournal = (folder: SecureFolder) =>
  new WebRunJournal(openSecureStore(folder, 'web-run-state.enc', { durable: true }));

function toOutbox(entry: WebRunJournalEntry): WebRunOutbox {
  const { serverUrl, userId, projectId, request, runId, claim, recoveryBinding } = entry;
  const { phase, cleanupAcknowledged, acknowledgedSequence, pendingEvents } = entry;
  accept(phase === 'RESOURCES_CLOSED' && cleanupAcknowledged, 'CLEANUP_UNCONFIRMED');
  accept(runId !== null && claim !== null, 'CLEANUP_UNCONFIRMED');
  return {
    schemaVersion: 1,
    id: request.idempotencyKey,
    serverUrl,
    userId,
    projectId,
    localTargetId: request.localTargetId,
    runId,
    executionToken: claim.executionToken,
    binding: recoveryBinding,
    acknowledgedSequence,
    pendingEvents,
  };
}

function accept(holds: boolean, code: LocalWebBoundaryCode = 'INPUT_INVALID'): asserts holds {
  if (!holds) throw new LocalWebBoundaryError(code);
}
