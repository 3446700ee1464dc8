import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WebRunAck } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { RejectedRequestError } from '../service-client/rejected-request-error.ts';
import { ExecutionLease } from './execution-lease.ts';
import { RunAuthority } from './run-authority.ts';
import type { AuthorityPurpose } from './web-execution.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const start = Date.parse('2026-01-01T00:00:00.000Z');
const at = (ms: number) => new Date(start + ms).toISOString();
const grant = (serverMs: number, leaseMs: number, deadlineMs: number) => ({
  serverTime: at(serverMs),
  leaseExpiresAt: at(leaseMs),
  deadlineAt: at(deadlineMs),
});

function lease() {
  const ends: string[] = [];
  const begin = performance.now();
  const subject = new ExecutionLease(
    (error) => ends.push(error.code),
    () => performance.now() - begin,
  );
  return { subject, ends };
}

test('A lease ends when the time that was granted is over, counted from the request', () => {
  const { subject, ends } = lease();
  vi.advanceTimersByTime(4000);
  subject.accept(grant(0, 15_000, 60_000), 0);
  expect(subject.budget()).toEqual({ remainingMs: 11_000, reason: 'EXECUTION_LEASE_EXPIRED' });
  vi.advanceTimersByTime(10_999);
  expect(ends).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(ends).toEqual(['EXECUTION_LEASE_EXPIRED']);
  expect(() => subject.accept(grant(0, 15_000, 60_000), 0)).toThrow('ACCESS_REVOKED');
});

test('The deadline of a run never moves later', () => {
  const { subject, ends } = lease();
  subject.accept(grant(0, 15_000, 20_000), 0);
  vi.advanceTimersByTime(14_000);
  subject.accept(grant(9000, 19_000, 20_000), 14_000);
  expect(subject.budget()).toEqual({ remainingMs: 6000, reason: 'RUN_TIMEOUT' });
  vi.advanceTimersByTime(6000);
  expect(ends).toEqual(['RUN_TIMEOUT']);
});

test.each([
  ['longer than a lease may be', grant(1000, 16_001, 60_000)],
  ['beyond the deadline', { ...grant(1000, 60_001, 60_000), serverTime: at(50_000) }],
  ['older than the last', grant(-1, 5000, 60_000)],
  ['with another deadline', grant(1000, 5000, 60_001)],
  [
    'with the same deadline written in another way',
    { ...grant(1000, 5000, 0), deadlineAt: '2026-01-01T00:01:00Z' },
  ],
  ['without an end', { ...grant(1000, 0, 60_000), leaseExpiresAt: null }],
])('A grant %s ends the lease', (_, refused) => {
  const { subject, ends } = lease();
  subject.accept(grant(0, 15_000, 60_000), 0);
  expect(() => subject.accept(refused, 0)).toThrow('ACCESS_REVOKED');
  expect(ends).toEqual(['ACCESS_REVOKED']);
});

test('A grant that was under way for too long is worth nothing', () => {
  const { subject, ends } = lease();
  vi.advanceTimersByTime(8000);
  expect(() => subject.accept(grant(0, 8000, 8000), 0)).toThrow('RUN_TIMEOUT');
  expect(ends).toEqual(['RUN_TIMEOUT']);
});

const scope = {
  serverUrl: 'https://service.test',
  userId: 'u1',
  projectId: 'p1',
  environmentId: 'e1',
  environmentHash: 'a'.repeat(64),
  localTargetId: '6f1b1b0e-3f3f-4d6e-9a57-0c8f6f1d2b3a',
};

const ack: WebRunAck = {
  ...grant(1000, 16_000, 60_000),
  runId: 'r1',
  acknowledgedClientSequence: 0,
  continueExecution: true,
};

function authority(heartbeat: () => Promise<WebRunAck> = async () => ack) {
  const stop = new AbortController();
  const requests: string[] = [];
  const service = (name: string, reply: () => Promise<WebRunAck>) => async () => {
    requests.push(`${name} begins`);
    await Promise.resolve();
    requests.push(`${name} ends`);
    return reply();
  };
  const state = { isCurrent: true };
  const subject = new RunAuthority({
    runId: 'r1',
    scope,
    deadlineAt: at(60_000),
    initialGrant: grant(0, 15_000, 60_000),
    claimRequestStartedAt: performance.now(),
    signal: stop.signal,
    assertLocalCurrent: () => {
      if (!state.isCurrent) throw new Error('ANOTHER_PROJECT');
    },
    heartbeat: service('heartbeat', heartbeat),
    appendEvents: service('event', async () => ack),
  });
  return { subject, requests, stop, state };
}

const event = {
  schemaVersion: 1,
  sequence: 1,
  type: 'RUN_STATE',
  stepId: null,
  payload: { status: 'RUNNING' },
} as const;

test('Whoever asks at the same time shares a heartbeat, and the service gets one request at a time', async () => {
  const { subject, requests } = authority();
  const checks = Array.from({ length: 5 }, () => subject.assertCurrent('EXECUTE', scope));
  await Promise.all([...checks, subject.append(event)]);
  expect(requests.toSorted()).toEqual(['event begins', 'event ends', 'heartbeat begins', 'heartbeat ends']);
  expect(requests[1]).toBe(requests[0]?.replace('begins', 'ends'));
  expect(subject.authorityBudget().remainingMs).toBeLessThanOrEqual(15_000);
});

test.each([
  [
    'that is refused',
    async () => Promise.reject(new RejectedRequestError(403)),
    'ACCESS_REVOKED',
    'WEB_NATIVE_REQUEST_REJECTED',
  ],
  ['that says stop', async () => ({ ...ack, continueExecution: false }), 'ACCESS_REVOKED', undefined],
  ['without a lease', async () => ({ ...ack, leaseExpiresAt: null }), 'ACCESS_REVOKED', undefined],
  [
    'whose lease is over',
    async () => ({ ...ack, leaseExpiresAt: ack.serverTime }),
    'EXECUTION_LEASE_EXPIRED',
    undefined,
  ],
  ['of another run', async () => ({ ...ack, runId: 'r2' }), 'INPUT_INVALID', undefined],
])('A heartbeat %s ends the authority', async (_, heartbeat, code, cause) => {
  const { subject } = authority(heartbeat);
  await expect(subject.assertCurrent('EXECUTE', scope)).rejects.toThrow('ACCESS_REVOKED');
  expect(subject.signal.reason).toMatchObject({ code });
  expect(subject.signal.reason.cause?.message).toBe(cause);
  expect(() => subject.authorityBudget()).toThrow('EXECUTION_ENDED');
});

test('A service that does not answer is asked again until the time of the run is over', async () => {
  const answers = [new TypeError('offline'), new RejectedRequestError(503)];
  const { subject, requests } = authority(async () => {
    const failure = answers.shift();
    if (failure) throw failure;
    return ack;
  });
  await subject.assertCurrent('EXECUTE', scope);
  expect(subject.silences).toBeGreaterThan(0);
  expect(requests).toHaveLength(6);

  const silent = authority(() => Promise.reject(new TypeError('offline')));
  const check = silent.subject.assertCurrent('EXECUTE', scope);
  vi.advanceTimersByTime(15_000);
  await expect(check).rejects.toThrow('ACCESS_REVOKED');
  expect(silent.subject.signal.reason).toMatchObject({ code: 'EXECUTION_LEASE_EXPIRED' });
});

test('One answer holds a second long for the requests of the page, and for nobody else', async () => {
  const { subject, requests } = authority();
  const ask = async (purpose: AuthorityPurpose) => {
    await subject.assertCurrent(purpose, scope);
    return requests.length / 2;
  };
  expect([await ask('PAGE'), await ask('PAGE'), await ask('EXECUTE')]).toEqual([1, 1, 2]);
  vi.advanceTimersByTime(1000);
  expect(await ask('PAGE')).toBe(3);
});

test('Another scope, another project or a stop ends the authority before the service is asked', async () => {
  const other = authority();
  await expect(other.subject.assertCurrent('OBSERVE', { ...scope, userId: 'u2' })).rejects.toThrow(
    'ACCESS_REVOKED',
  );
  const moved = authority();
  moved.state.isCurrent = false;
  await expect(moved.subject.append(event)).rejects.toThrow('ACCESS_REVOKED');
  const stopped = authority();
  stopped.stop.abort(new Error('STOPPED'));
  await expect(stopped.subject.assertCurrent('EXECUTE', scope)).rejects.toThrow('ACCESS_REVOKED');
  expect(stopped.subject.signal.reason.message).toBe('STOPPED');
  expect([other, moved, stopped].flatMap(({ requests }) => requests)).toEqual([]);
});
