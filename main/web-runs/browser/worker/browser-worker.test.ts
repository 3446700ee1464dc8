/*
 * Checks that a browser worker ends cleanly whatever goes wrong. Most cases start the real program
 * as a child process, play the main process over its message channel, and then look at its exit
 * status, its last messages, its receipt and the processes left. The last test instead runs
 * `BrowserWorker` inside the test process with faked timers, to measure its time limits without
 * waiting for them.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findWebRunBrowser } from '../../../../dev/shell/chromium/find-web-run-browser.ts';
import { openTemporaryFolder } from '../../../core/storage/temporary-folder.fixture.ts';
import type { BrowserLaunchRequest } from '../browser-launch-request.ts';
import type { HostMessage, WorkerMessage } from '../browser-worker-messages.ts';
import type { BrowserWorkerPlan } from '../browser-worker-plan.ts';
import type { OwnedProcessIdentity } from '../owned-process-identity.ts';
import { awaitNothingMarked, captureOwnedProcess, runOwnerArgument } from '../process-ownership.ts';
import { createBrowserWorkerPlan, readWorkerReceipt } from '../worker-plan-files.ts';
import { BrowserWorker } from './browser-worker.ts';

const entry = join(import.meta.dirname, '../../../web-browser-worker.ts');

async function createPlan(): Promise<BrowserWorkerPlan> {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  return createBrowserWorkerPlan(join(folder.path, 'plans'));
}

/** The worker's program, with the test in the main process's place. */
async function startWorker() {
  const plan = await createPlan();
  // The nonce on the command line is the mark by which `awaitNothingMarked` later finds the
  // process. The fourth channel, 'ipc', carries the messages; errors go to the test's own output.
  const child = spawn(process.execPath, [entry, runOwnerArgument(plan.nonce)], {
    detached: true,
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  // Listens from the start, as an exit that came before the listener would leave the test waiting
  // for good.
  const exited = once(child, 'exit');
  const said: WorkerMessage[] = [];
  child.on('message', (message: WorkerMessage) => said.push(message));
  // Searches everything said so far, so a message that came early is not missed. It gives the
  // first of its type, even when called again.
  const hear = <Type extends WorkerMessage['type']>(type: Type) =>
    vi.waitFor(() => {
      const message = said.find((one) => one.type === type);
      expect(said).toContainEqual(expect.objectContaining({ type }));
      return message as Extract<WorkerMessage, { type: Type }>;
    });
  await hear('HELLO');
  const own = await captureOwnedProcess(child.pid ?? 0, plan.nonce);
  const send = (message: HostMessage) => void child.send(message);
  const talk = {
    own,
    folder: plan.directory,
    send,
    // The plan was made before the process existed, so its identity is filled in here. `changes`
    // come last and can replace even that.
    init: (changes: Partial<BrowserWorkerPlan> = {}) =>
      send({ type: 'INIT', plan: { ...plan, process: own, ...changes } }),
    async grant(remainingMs: number) {
      const { id } = await hear('AUTHORITY_REQUEST');
      send({ type: 'BUDGET', id, budget: { remainingMs, reason: 'EXECUTION_LEASE_EXPIRED' } });
    },
    // Keeps the order the worker insists on: a launch is refused until a first budget has been
    // accepted and 'REGISTERED' sent.
    async launch(executablePath: string) {
      talk.init();
      await talk.grant(15_000);
      await hear('REGISTERED');
      send({ type: 'LAUNCH', launch: launchOf(executablePath) });
    },
  };
  return { plan, said, exited, talk };
}

const launchOf = (executablePath: string): BrowserLaunchRequest => ({
  browser: { executablePath },
  timeoutMs: 15_000,
  overallTimeoutMs: 60_000,
  proxy: { server: 'http://127.0.0.1:9/', username: 'nobody', password: 'nothing' },
});

type Talk = Awaited<ReturnType<typeof startWorker>>['talk'];

/**
 * Group and members change along with the pid, so that the identity does not contradict itself.
 */
const renamed = (one: OwnedProcessIdentity, pid: number): OwnedProcessIdentity => ({
  ...one,
  pid,
  groupId: pid,
  members: [{ pid, startedAt: one.startedAt }],
});

const spent = 'EXECUTION_LEASE_EXPIRED';
test.skipIf(process.platform === 'win32').each<{
  when: string;
  act: (talk: Talk) => void | Promise<void>;
  /**
   * The message right before 'ENDED', where a case has a particular one to expect.
   */
  last?: WorkerMessage['type'];
  /**
   * `null` where the worker refuses the plan before it writes its first receipt.
   */
  receipt: { phase: string; endReason?: string | null } | null;
}>([
  {
    when: 'its plan is for another process',
    act: (talk) => talk.init({ process: renamed(talk.own, 1) }),
    receipt: null,
  },
  {
    when: 'its plan allows a launch already',
    act: (talk) => talk.init({ launchAllowed: true }),
    receipt: null,
  },
  {
    when: 'a launch comes before the first budget',
    // Neither message waits for an answer. The launch fails as nothing is registered yet, but
    // `end` still waits for the first receipt to be written, so 'CLOSED' comes after 'WAITING'.
    act(talk) {
      talk.init();
      talk.send({ type: 'LAUNCH', launch: launchOf('/bin/true') });
    },
    receipt: { phase: 'CLOSED' },
  },
  {
    when: 'a budget answers no question of its own',
    // `grant` answers the first request both times, so the second budget carries an id that is
    // already used.
    async act(talk) {
      talk.init();
      await talk.grant(15_000);
      await talk.grant(15_000);
    },
    receipt: { phase: 'CLOSED', endReason: null },
  },
  {
    when: 'its budget is spent',
    async act(talk) {
      talk.init();
      await talk.grant(0);
    },
    last: 'AUTHORITY_EXPIRED',
    receipt: { phase: 'CLOSED', endReason: spent },
  },
  {
    when: 'there is no browser to launch',
    // The worker sends 'FAILED' before its launch counts as settled, and `end` waits for that.
    // This fixes the order of the last two messages.
    act: (talk) => talk.launch('/nowhere/chrome'),
    last: 'FAILED',
    receipt: { phase: 'CLOSED' },
  },
  {
    when: 'it is closed in the middle of a launch',
    async act(talk) {
      await talk.launch(findWebRunBrowser() ?? '');
      // The script in the folder shows that the launch is under way; an earlier 'CLOSE' might end
      // the worker before it began.
      await vi.waitFor(() => expect(readdirSync(talk.folder)).toContain('launch.sh'));
      talk.send({ type: 'CLOSE' });
    },
    receipt: { phase: 'CLOSED' },
  },
])('a worker ends with nothing left when $when', async ({ act, last, receipt }) => {
  const { plan, said, exited, talk } = await startWorker();
  await act(talk);
  // Status 0 stands for a proven end of the browser; the worker exits with 1 when it could only
  // record 'UNKNOWN'.
  expect(await exited).toEqual([0, null]);
  expect(said.at(-1)).toEqual({ type: 'ENDED' });
  if (last) expect(said.at(-2)).toMatchObject({ type: last });
  if (receipt) expect(await readWorkerReceipt(plan)).toMatchObject(receipt);
  else expect(await readWorkerReceipt(plan)).toBe(null);
  await awaitNothingMarked([plan.nonce, plan.browserNonce], 0);
});

test('a worker that hears nothing ends by itself', async () => {
  // Only timers are faked. Promises and file access go on as usual, so receipts are really
  // written.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const plan = await createPlan();
  const said: string[] = [];
  const exit = vi.fn();
  const worker = new BrowserWorker({
    nonce: plan.nonce,
    gateScript: '',
    // A driver that never loads must not keep the worker from ending.
    loadDriver: () => new Promise(() => {}),
    send: ({ type }) => said.push(type),
    exit,
  });
  // Still within the 20,000 ms that a worker without a plan waits: `toolMs` of 15,000 and 5000
  // more.
  vi.advanceTimersByTime(9000);
  const startedAt = 'Wed Dec 9 20:03:12 2026';
  const own: OwnedProcessIdentity = {
    schemaVersion: 1,
    platform: 'linux',
    pid: process.pid,
    startedAt,
    nonce: plan.nonce,
    mainProcess: { pid: 1, startedAt },
    groupId: process.pid,
    members: [{ pid: process.pid, startedAt }],
  };
  await worker.receive({ type: 'INIT', plan: { ...plan, process: own } });
  // The plan has restarted the watchdog with 5000 ms, so one millisecond is left. The request
  // timer has fired four times by now, yet only one request went out, as the first is still
  // unanswered.
  vi.advanceTimersByTime(4999);
  expect(said).toEqual(['HELLO', 'AUTHORITY_REQUEST']);
  vi.advanceTimersByTime(1);
  // `end` writes the last receipt in real time and only then sets its faked timer of 10 ms, so the
  // clock is moved on at each look until the exit comes.
  await vi.waitFor(() => {
    vi.advanceTimersByTime(10);
    expect(exit).toHaveBeenCalledWith(0);
  });
  expect(said.at(-1)).toBe('ENDED');
  // Silence ends the worker without a reason, unlike a spent budget.
  expect(await readWorkerReceipt(plan)).toMatchObject({ phase: 'CLOSED', endReason: null });
});
