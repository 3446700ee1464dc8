import { randomUUID } from 'node:crypto';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { WebRunEvent } from '../../../shared/contracts/web-runs/web-run-event.ts';
import { openSecureStore } from '../../core/storage/secure-json-store.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import type { OwnedProcessIdentity } from '../browser/owned-process-identity.ts';
import { openWebRunJournal } from './web-run-journal.ts';

const serverUrl = 'https://service.test';
const hash = 'a'.repeat(64);
const present = { sessionBinding: randomUUID(), agentId: 'agent1' };

function setUp() {
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const { folder, keychain } = temporary;
  const journal = openWebRunJournal(folder);
  const begin = (recoveryBinding: typeof present | null = present) => {
    const request = {
      scriptId: 'sc1',
      expectedScriptVersion: 1,
      recordId: 'r1',
      localTargetId: journal.identity(serverUrl).localTargetId,
      idempotencyKey: randomUUID(),
      expectedRecordVersion: 0,
      expectedScriptHash: hash,
      expectedEnvironmentVersion: 1,
    };
    journal.begin({ serverUrl, userId: 'u1', projectId: 'p1', request, recoveryBinding });
    return request.idempotencyKey;
  };
  /** A run that leaves this many events undelivered. */
  const leave = (events: number, binding?: typeof present | null) => {
    const key = begin(binding);
    journal.prepareClaim(key, `run-${key}`, hash);
    journal.resourcesPossible(key);
    journal.mutate(key, () => ({ pendingEvents: Array.from({ length: events }, (_, at) => event(at + 1)) }));
    journal.resourcesClosed(key);
    journal.cleanupAcknowledged(key);
    journal.confirmed(key);
    return key;
  };
  const file = join(folder.path, 'web-run-state.enc');
  return {
    folder,
    keychain,
    journal,
    begin,
    leave,
    file,
    store: openSecureStore(folder, 'web-run-state.enc'),
  };
}

const event = (sequence: number, status: 'RUNNING' | 'COMPLETED' = 'RUNNING'): WebRunEvent => ({
  schemaVersion: 1,
  sequence,
  type: 'STEP_STATE',
  stepId: 's1',
  payload: { status },
});

const processOf = (nonce: string): OwnedProcessIdentity => ({
  schemaVersion: 1,
  platform: 'linux',
  pid: 20,
  startedAt: 'today',
  nonce,
  mainProcess: { pid: 10, startedAt: 'today' },
  groupId: 20,
  members: [{ pid: 20, startedAt: 'today' }],
});

test('nothing is written before a server asks who this computer is', () => {
  const { journal, keychain, file } = setUp();
  expect([journal.current(), journal.outboxes(), existsSync(file)]).toEqual([null, [], false]);
  const identity = journal.identity(`${serverUrl}/`);
  expect(journal.identity(serverUrl)).toEqual(identity);
  expect(journal.identity('https://other.test')).not.toEqual(identity);
  keychain.isUnlocked = false;
  expect(() => journal.current()).toThrow('SECURE_STORAGE_UNAVAILABLE');
  keychain.isUnlocked = true;
  writeFileSync(file, 'broken');
  expect(journal.identity(serverUrl)).not.toEqual(identity);
});

test('a journal of the first version keeps its identity on every server', () => {
  const { journal, store } = setUp();
  const localTargetId = randomUUID();
  const proofs = [serverUrl, 'https://other.test'].map((origin) => ({ serverUrl: origin, proof: hash }));
  store.save({ schemaVersion: 1, localTargetId, proofs, active: null });
  expect(journal.identity('https://other.test')).toEqual({ localTargetId, targetProof: hash });
  expect(journal.read()).toMatchObject({ schemaVersion: 2, installationId: localTargetId, outboxes: [] });
});

test('a run passes its phases in their order alone', () => {
  const { journal, begin } = setUp();
  const key = begin();
  expect(() => begin()).toThrow('LOCAL_TARGET_BUSY');
  expect(() => journal.resourcesPossible(key)).toThrow('INPUT_INVALID');
  expect(() => journal.prepareClaim(randomUUID(), 'run1', hash)).toThrow('ACCESS_REVOKED');
  journal.prepareClaim(key, 'run1', hash);

  const [nonce, browserNonce] = [randomUUID(), randomUUID()];
  const plan = {
    schemaVersion: 1 as const,
    nonce,
    browserNonce,
    receiptKey: hash,
    directory: '/tmp/vostrel-web-browser-x',
    process: null,
    launchAllowed: false,
    execGate: true,
  };
  journal.prepareBrowserWorker(key, plan);
  expect(() => journal.recordBrowserWorker(key, processOf(nonce))).toThrow('INPUT_INVALID');
  journal.resourcesPossible(key);
  expect(() => journal.allowBrowserLaunch(key)).toThrow('INPUT_INVALID');
  expect(() => journal.recordBrowserWorker(key, processOf(browserNonce))).toThrow('INPUT_INVALID');
  journal.recordBrowserWorker(key, processOf(nonce));
  journal.allowBrowserLaunch(key);
  journal.recordBrowserProcess(key, processOf(browserNonce));
  expect(() => journal.cleanupAcknowledged(key)).toThrow('CLEANUP_UNCONFIRMED');
  expect(() => journal.confirmed(key)).toThrow('CLEANUP_UNCONFIRMED');
  journal.resourcesClosed(key);
  expect(journal.current()).toMatchObject({
    phase: 'RESOURCES_CLOSED',
    browserWorker: { process: { nonce }, launchAllowed: true },
    browserProcess: { nonce: browserNonce },
  });
  journal.confirmed(key);
  expect(journal.current()).toBeNull();
});

test('events are kept once, without gaps, until the service has them', () => {
  const { journal, begin } = setUp();
  const key = begin();
  journal.prepareClaim(key, 'run1', hash);
  journal.resourcesPossible(key);
  journal.enqueue(key, event(1));
  journal.enqueue(key, event(1));
  expect(() => journal.enqueue(key, event(1, 'COMPLETED'))).toThrow('INPUT_INVALID');
  expect(() => journal.enqueue(key, event(3))).toThrow('INPUT_INVALID');
  journal.enqueue(key, event(2));
  journal.enqueue(key, event(3));
  expect(() => journal.acknowledge(key, 4)).toThrow('INPUT_INVALID');
  expect(journal.acknowledge(key, 1).pendingEvents).toEqual([event(2), event(3)]);
  expect(() => journal.enqueue(key, event(1))).toThrow('INPUT_INVALID');

  journal.resourcesClosed(key);
  expect(() => journal.confirmed(key)).toThrow('CLEANUP_UNCONFIRMED');
  journal.cleanupAcknowledged(key);
  journal.confirmed(key);
  expect(journal.outboxes()).toMatchObject([{ id: key, binding: present, acknowledgedSequence: 1 }]);
  expect(journal.pendingMetadata()).toEqual({ events: 2, runs: 1 });
  expect(() => journal.acknowledgeOutbox(key, 0)).toThrow('INPUT_INVALID');
  journal.acknowledgeOutbox(key, 2);
  expect(journal.outboxes()).toMatchObject([{ acknowledgedSequence: 2, pendingEvents: [event(3)] }]);
  expect([present.agentId, 'other'].map((agentId) => journal.hasUnsent(agentId))).toEqual([true, false]);
  journal.acknowledgeOutbox(key, 3);
  expect(journal.outboxes()).toEqual([]);
});

test('undelivered events refuse a run once they fill the journal, unless nobody can deliver them any more', () => {
  const { journal, begin, leave } = setUp();
  const deliverable = Array.from({ length: 9 }, () => leave(200));
  leave(1, { ...present, sessionBinding: randomUUID() });
  const key = begin();
  expect(journal.outboxes().map(({ id }) => id)).toEqual(deliverable);
  journal.confirmed(key);

  leave(1);
  expect(() => begin()).toThrow('EVENT_DELIVERY_FAILED');
  expect(journal.current()).toBeNull();
});
