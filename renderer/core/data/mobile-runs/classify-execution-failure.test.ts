import { expect, test } from 'vitest';
import { classifyExecutionFailure } from './classify-execution-failure.ts';

const event = (sequence: number, verdict: string, errorCode?: string, action = 'tap') => ({
  sequence,
  action,
  verdict,
  errorCode,
});
const missed = 'ASSERTION_FAILED';

test.for([
  ['one that still runs', { status: 'RUNNING', events: [event(0, 'FAILED', missed)] }, null],
  ['one without steps', { status: 'COMPLETED', verdict: 'PASSED' }, 'INCOMPLETE_EVIDENCE'],
  ['a pass', { status: 'COMPLETED', verdict: 'PASSED', events: [event(0, 'PASSED')] }, null],
  [
    'a pass with an error',
    { status: 'COMPLETED', verdict: 'PASSED', events: [event(0, 'PASSED', 'APP_CRASHED')] },
    'INCONSISTENT_EVIDENCE',
  ],
  [
    'a pass that reported a step twice',
    { status: 'COMPLETED', verdict: 'PASSED', events: [event(3, 'PASSED'), event(3, 'PASSED')] },
    'INCONSISTENT_EVIDENCE',
  ],
  [
    'the first of several failures',
    {
      status: 'COMPLETED',
      verdict: 'FAILED',
      events: [event(2, 'BLOCKED', 'APP_CRASHED'), event(1, 'FAILED', missed, 'assertText')],
    },
    'EXPECTATION_MISMATCH',
  ],
  [
    'an expectation that a tap missed',
    { status: 'COMPLETED', verdict: 'FAILED', events: [event(1, 'FAILED', missed)] },
    'INCONSISTENT_EVIDENCE',
  ],
  ['an unknown code', { status: 'ERROR', verdict: null, events: [event(0, 'ERROR', 'NEW')] }, 'UNKNOWN'],
  ['a silent end', { status: 'ERROR', verdict: null, events: [] }, 'INCOMPLETE_EVIDENCE'],
  ['a cancel', { status: 'CANCELLED', verdict: null, events: [] }, 'CANCELLED'],
  [
    'a cancel whose end was recorded',
    { status: 'CANCELLED', events: [event(0, 'BLOCKED', undefined, 'completeExecution')] },
    'CANCELLED',
  ],
  ['a time-out', { status: 'TIMED_OUT', events: [event(0, 'PASSED')] }, 'TIMEOUT'],
] as const)('%s', ([, attempt, category]) => {
  expect(classifyExecutionFailure(attempt)?.category ?? null).toBe(category);
});

test('an iOS session that did not start keeps its code and tells of a device left in doubt', () => {
  const attempt = {
    status: 'COMPLETED',
    verdict: 'BLOCKED',
    events: [event(0, 'BLOCKED', 'IOS_DEVELOPER_MODE_DISABLED')],
  };
  const failure = { category: 'PRECONDITION', iosSessionFailureCode: 'IOS_DEVELOPER_MODE_DISABLED' };
  expect(classifyExecutionFailure(attempt)).toMatchObject({ ...failure, sessionCleanupUnconfirmed: false });
  expect(classifyExecutionFailure({ ...attempt, sessionCleanupConfirmedAt: null })).toMatchObject({
    ...failure,
    sessionCleanupUnconfirmed: true,
  });
});
