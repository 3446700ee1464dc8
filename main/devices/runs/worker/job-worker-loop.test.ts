import { expect, onTestFinished, test, vi } from 'vitest';
import type { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import { JobWorkerLoop } from './job-worker-loop.ts';
import type { WorkerCycleResult } from './worker-cycle-result.ts';

const phone = { deviceId: 'phone-1', platform: 'android' } as const;
const task: WorkerTask = {
  projectId: 'prj',
  runId: 'run',
  testCaseId: null,
  testCaseTitle: null,
  appId: 'example.app',
  appVersion: null,
  scenarioVersion: null,
  userId: 'mina',
  serverUrl: 'https://tests.example',
};

type Cycle = PromiseWithResolvers<WorkerCycleResult> & {
  claim: (task?: WorkerTask) => void;
  signal: AbortSignal;
};

/** Its cycles end when the test says so. */
function setUp({ stopped = true } = {}) {
  const cycles: Cycle[] = [];
  const stopExecution = vi.fn(async () => ({ hadExecution: false, stopped }));
  const loop = new JobWorkerLoop({
    runCycle: (_, claim, signal) => {
      const cycle = { ...Promise.withResolvers<WorkerCycleResult>(), claim, signal };
      cycles.push(cycle);
      return cycle.promise;
    },
    stopExecution,
    intervalMs: 1,
  });
  onTestFinished(() => loop.pause());
  const next = async () => {
    const before = cycles.length;
    await vi.waitFor(() => expect(cycles.length).toBeGreaterThan(before));
    return cycles.at(-1) as Cycle;
  };
  const reach = (state: object) => vi.waitFor(() => expect(loop.getState()).toEqual(state));
  return { loop, next, reach, stopExecution };
}

test('looks for runs until a cycle cannot go on, and keeps the last run in sight', async () => {
  const { loop, next, reach } = setUp();
  expect(loop.start(phone)).toEqual({ ...phone, status: 'polling' });
  expect(() => loop.start(phone)).toThrow('WORKER_BUSY');
  (await next()).resolve({ status: 'idle' });
  const busy = await next();
  busy.claim(task);
  expect(loop.getState()).toEqual({ ...phone, status: 'running', task });
  busy.resolve({ status: 'completed' });
  const lost = await next();
  const later = next();
  lost.resolve({ status: 'waiting', blockedReason: 'SERVICE_UNAVAILABLE' });
  await reach({ ...phone, status: 'polling', task, blockedReason: 'SERVICE_UNAVAILABLE' });
  (await later).resolve({ status: 'blocked', blockedReason: 'AGENT_REVOKED' });
  await reach({ ...phone, status: 'blocked', task, blockedReason: 'AGENT_REVOKED' });

  loop.start(phone);
  (await next()).reject(new Error('No storage'));
  await reach({ ...phone, status: 'error' });
});

test('looks later and later while something passes by itself, but soon for a phone that is away', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const starts: number[] = [];
  const away = { status: 'waiting', blockedReason: 'DEVICE_NOT_READY' } as const;
  const results: WorkerCycleResult[] = [...Array(6).fill({ status: 'waiting' }), away, { status: 'idle' }];
  const loop = new JobWorkerLoop({
    runCycle: async () => {
      starts.push(Date.now());
      return results.shift() ?? { status: 'stopped' };
    },
    stopExecution: async () => ({ hadExecution: false, stopped: true }),
  });
  loop.start(phone);
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  const pauses = starts.slice(1).map((start, index) => (start - (starts[index] ?? 0)) / 1000);
  expect(pauses).toEqual([10, 20, 40, 60, 60, 60, 5, 5]);
});

test('what is stopped in the middle of a cycle hears no more of it, and starts again only after its end', async () => {
  const { loop, next, reach } = setUp();
  loop.start(phone);
  const cycle = await next();
  cycle.claim(task);
  loop.pause();
  expect(loop.getState()).toEqual({ ...phone, status: 'stopping', task });
  expect(() => loop.start(phone)).toThrow('WORKER_BUSY');
  cycle.claim(undefined);
  cycle.resolve({ status: 'blocked' });
  await reach({ ...phone, status: 'stopped', task });

  loop.pause(true);
  expect(loop.getState()).toEqual({ status: 'stopped' });
  loop.start(phone);
  expect(await loop.stop({ shutdown: true })).toEqual({ hadExecution: true, stopped: true });
  expect(() => loop.start(phone)).toThrow('WORKER_SHUTDOWN');
});

test('can be stopped with its own run alone, as a web test may use the agent beside it', async () => {
  const { loop, next, reach, stopExecution } = setUp();
  loop.start(phone);
  const cycle = await next();
  cycle.claim(task);
  loop.stopAlone();
  expect(cycle.signal.aborted).toBe(true);
  expect(loop.getState()).toEqual({ ...phone, status: 'stopping', task });
  cycle.resolve({ status: 'stopped' });
  await reach({ ...phone, status: 'stopped', task });
  expect(stopExecution).not.toHaveBeenCalled();
});

test('is started anew for a device that has taken the place of the selected one, whatever it is looking for', async () => {
  const { loop, next, reach } = setUp();
  const replaced = { status: 'waiting', blockedReason: 'DEVICE_REPLACED' } as const;
  loop.start(phone);
  const unaware = await next();
  loop.checkDevice(() => true);
  unaware.resolve({ status: 'idle' });
  const aware = await next();
  expect(loop.getState()).toEqual({ ...phone, status: 'polling', blockedReason: 'DEVICE_REPLACED' });
  aware.resolve(replaced);
  const look = await next();
  await reach({ ...phone, status: 'polling', blockedReason: 'DEVICE_REPLACED' });
  expect(() => loop.start({ ...phone, deviceId: 'phone-2' })).toThrow('WORKER_BUSY');
  expect(loop.start(phone)).toEqual({ ...phone, status: 'polling' });
  expect(() => loop.start(phone)).toThrow('WORKER_BUSY');
  const first = next();
  look.resolve(replaced);
  (await first).claim(task);
  expect(loop.getState()).toEqual({ ...phone, status: 'running', task });
});

test('says that it needs attention when what it began cannot be stopped', async () => {
  const { loop } = setUp({ stopped: false });
  loop.start(phone);
  await loop.stop();
  expect(loop.getState()).toEqual({ ...phone, status: 'blocked' });
});

test.each([
  { ...phone, deviceId: 'Auto' },
  { ...phone, deviceId: 'phone 1' },
  { ...phone, platform: 'ANDROID' },
])('refuses %j', (selection) => {
  expect(() => setUp().loop.start(selection as typeof phone)).toThrow('INVALID_WORKER_SELECTION');
});
