import { expect, test } from 'vitest';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { sampleSnapshot } from '../snapshot/sample-snapshot.fixture.ts';
import { RunControl } from './run-control.ts';
import { broken } from './run-ending.ts';
import { scopeOf } from './script-run.fixture.ts';
import type { WebExecutionRequest } from './web-execution.ts';

function control(overrides: Partial<WebExecutionRequest> = {}) {
  const authority = new AbortController();
  const numbers: number[] = [];
  const subject = new RunControl({
    ...sampleSnapshot({ origin: 'http://site.test', actions: [{ action: 'finish' }] }),
    runId: 'run1',
    scope: scopeOf('a'.repeat(64)),
    stepIds: {},
    browser: { channel: 'chrome' },
    browserProfileDirectory: '/profiles',
    localApprovals: [],
    onEvent: async ({ sequence }) => void numbers.push(sequence),
    assertCurrent: async () => {},
    signal: authority.signal,
    ...overrides,
  });
  return { subject, authority, numbers };
}

test.each([
  [new LocalWebBoundaryError('RUN_TIMEOUT'), 'TIMED_OUT', 'RUN_TIMEOUT'],
  [new LocalWebBoundaryError('EXECUTION_LEASE_EXPIRED'), 'ERROR', 'EXECUTION_LEASE_EXPIRED'],
  [new LocalWebBoundaryError('ACCESS_REVOKED'), 'ERROR', 'ACCESS_REVOKED'],
  [new LocalWebBoundaryError('EXECUTION_ENDED'), 'CANCELLED', 'CANCELLED'],
  [new Error('Stopped'), 'CANCELLED', 'CANCELLED'],
])('An authority that ends with %s ends the run', (reason, status, errorCode) => {
  const { subject, authority } = control();
  subject.followAuthority();
  authority.abort(reason);
  expect(subject.signal.aborted).toBe(true);
  expect(subject.settle(broken('NETWORK_UNAVAILABLE'))).toMatchObject({ status, errorCode });
});

test('A run that is refused ends blocked', async () => {
  const { subject } = control({ assertCurrent: () => Promise.reject(new Error('refused')) });
  await expect(subject.assertAuthority()).rejects.toThrow('ACCESS_REVOKED');
  await expect(subject.assertAuthority()).rejects.toThrow('EXECUTION_ENDED');
  expect(subject.settle(broken('NETWORK_UNAVAILABLE'))).toMatchObject({
    verdict: 'BLOCKED',
    errorCode: 'ACCESS_REVOKED',
  });
});

test('Events are numbered without gaps, also when some came too late', async () => {
  const { subject, numbers } = control();
  const emit = () => subject.emit({ type: 'RUN_STATE', stepId: null, payload: { status: 'RUNNING' } });
  await emit();
  subject.end(broken('NETWORK_UNAVAILABLE'));
  await expect(emit()).rejects.toThrow('EVENT_DELIVERY_FAILED');
  subject.finish();
  await emit();
  expect(numbers).toEqual([1, 2]);
});
