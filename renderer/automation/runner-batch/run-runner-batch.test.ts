/*
 * Runs `runRunnerBatch` against a scripted service and checks the order of its calls, the progress
 * it reports and how it ends. Each record's id doubles as the id of its run, and the calls are
 * logged as text such as 'read a'. That log also drives the stop, so a batch can be stopped at an
 * exact point without timers.
 */
import { expect, test } from 'vitest';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { type BatchItemProgress, runRunnerBatch } from './run-runner-batch.ts';

type Reading = Pick<MobileRun, 'status' | 'overallVerdict'> & { attempt?: Partial<MobileRun['attempts'][0]> };

/**
 * With the cleanup confirmed, the device counts as released and a finished run needs no further
 * reading.
 */
const left = { sessionCleanupConfirmedAt: '2026-01-05T09:00:00Z' };
const judged = (overallVerdict: Reading['overallVerdict']): Reading => ({
  status: 'COMPLETED',
  overallVerdict,
  attempt: left,
});

/** Runs three records against a service whose runs read as scripted; the last reading of a run stays. */
async function runBatch(
  script: Record<string, Reading[]>,
  { stopAt, startWorker = async () => {} }: { stopAt?: string; startWorker?: () => Promise<void> } = {},
) {
  const calls: string[] = [];
  const seen: BatchItemProgress[] = [];
  // A failure arrives wrapped with the test case's title, so its cause gives the message to
  // compare; a batch that ends without one gives undefined.
  const outcome = await runRunnerBatch(
    {
      projectId: 'p',
      runnerId: 'runner',
      deviceId: 'phone',
      items: ['a', 'b', 'c'].map((recordId) => ({
        recordId,
        testCaseId: `case of ${recordId}`,
        title: recordId,
        versionId: `version of ${recordId}`,
        idempotencyKey: `key of ${recordId}`,
      })),
      stopped: () => calls.includes(stopAt ?? 'never'),
      progress: (progress) => seen.push(progress),
      onSilence: () => {},
    },
    {
      queue: async ({ testCaseRecordId }) => {
        calls.push(`queue ${testCaseRecordId}`);
        return { id: testCaseRecordId } as MobileRun;
      },
      run: async (id) => {
        calls.push(`read ${id}`);
        const readings = script[id] ?? [];
        // Readings are used up one by one until the last, which then repeats. A run without a
        // script passes at once.
        const { attempt, ...reading } =
          (readings.length > 1 ? readings.shift() : readings[0]) ?? judged('PASSED');
        const ids = { id, projectId: 'p', testRunnerId: 'runner', testCaseRecordId: id };
        return { ...ids, ...reading, attempts: attempt ? [attempt] : [] } as MobileRun;
      },
      cancel: async (id) => calls.push(`cancel ${id}`),
      startWorker,
      wait: async () => {
        calls.push('wait');
      },
    },
  ).catch((error: Error) => (error.cause as Error).message);
  const shown = Object.fromEntries(seen.map(({ recordId, status }) => [recordId, status]));
  return { outcome, calls, seen, shown };
}

test.for<[string, Reading, string[]]>([
  ['failed', judged('FAILED'), ['a', 'b', 'c']],
  ['could not be judged', judged('BLOCKED'), ['a']],
  ['broke off', { status: 'ERROR', overallVerdict: 'NOT_EVALUATED', attempt: left }, ['a']],
  // The service withdraws a run whose scenario no longer fits before any device has seen it.
  [
    'was withdrawn',
    { status: 'CANCELLED', attempt: { status: 'CANCELLED', requestedDeviceId: 'phone' } },
    ['a'],
  ],
])('a batch whose first test %s', async ([, reading, run]) => {
  const { outcome, calls } = await runBatch({ a: [reading] });
  expect(outcome).toBeUndefined();
  expect(calls.filter((call) => call.startsWith('queue'))).toEqual(run.map((id) => `queue ${id}`));
  // The first reading is already final and the device free, so the loop returns before its pause.
  expect(calls).not.toContain('wait');
});

test('a stopped batch cancels its run once and waits until the device is free', async () => {
  const { outcome, calls, seen } = await runBatch(
    {
      a: [
        { status: 'RUNNING' },
        { status: 'CANCEL_REQUESTED' },
        { status: 'CANCELLED', attempt: { status: 'CANCELLED', startedAt: 'then' } },
        { status: 'CANCELLED', attempt: left },
      ],
    },
    { stopAt: 'read a' },
  );
  expect(outcome).toBeUndefined();
  const look = ['read a', 'wait'];
  // The stop takes effect after the first read and pause. One cancel follows, then three readings:
  // still cancelling, cancelled with the device held, and released, which ends the batch before
  // 'b' is queued.
  expect(calls).toEqual(['queue a', ...look, 'cancel a', ...look, ...look, 'read a']);
  expect(seen.map(({ status }) => status)).toEqual([
    'QUEUED',
    'RUNNING',
    'CANCEL_REQUESTED',
    'CLEANUP',
    'CANCELLED',
  ]);
});

test('a run that nobody follows any more is cancelled', async () => {
  const isHeld = { status: 'COMPLETED', overallVerdict: 'PASSED', attempt: { status: 'COMPLETED' } } as const;
  const held = await runBatch({ b: [isHeld] });
  expect(held.outcome).toBe('DEVICE_CLEANUP_UNCONFIRMED');
  expect(held.calls.filter((call) => call === 'read b')).toHaveLength(60);
  // The 60th reading that finds the device held throws before another pause.
  expect(held.calls.filter((call) => call === 'wait')).toHaveLength(59);
  expect(held.calls.at(-1)).toBe('cancel b');

  const startWorker = async () => {
    throw new Error('no worker');
  };
  const unserved = await runBatch({}, { startWorker });
  // The worker fails after the run was queued, so the run is cancelled without having been read.
  expect(unserved).toMatchObject({
    outcome: 'no worker',
    calls: ['queue a', 'cancel a'],
    shown: { a: 'QUEUED' },
  });
});
