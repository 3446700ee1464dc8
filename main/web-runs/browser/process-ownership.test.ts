/*
 * Tests ownership in two ways. The first tests start real shell programs and capture, kill or
 * refuse them through the present system. The later ones take a fixed record and an invented
 * process table, so that restarts, reused numbers and Windows can be played through on one
 * machine. Wherever proof is missing, the expected outcome is an error or "not gone".
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { expect, test } from 'vitest';
import type { OwnedProcessIdentity } from './owned-process-identity.ts';
import {
  assertPreviousMainGone,
  captureOwnedProcess,
  isOwnedProcessGone,
  killOwnedProcess,
  runOwnerArgument,
} from './process-ownership.ts';
import { currentSystem } from './processes/current-system.ts';
import type { ProcessSystem, ProcessTableEntry } from './processes/process-system.ts';

const unconfirmed = 'CLEANUP_UNCONFIRMED';

/** A program that starts a child, and one more for each line of its input. It ends with its input. */
async function startProgram(
  nonce: string,
  { detached = true } = {},
): Promise<ChildProcess & { pid: number }> {
  // Each round leaves a sleep in the background, reports it and then blocks on the input. At the
  // end of the input the loop stops and the latest sleep is killed.
  const script = 'while sleep 1000 & echo started; read line; do :; done; kill $!';
  const program = spawn('/bin/sh', ['-c', script, 'program', runOwnerArgument(nonce)], {
    detached,
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  // The first output comes after the first sleep was started, so a capture from here on finds the
  // shell and its child.
  await once(program.stdout, 'data');
  return program as ChildProcess & { pid: number };
}

test.skipIf(process.platform === 'win32')('a run ends its own program with all that it started', async () => {
  const nonce = randomUUID();
  const program = await startProgram(nonce);
  const identity = await captureOwnedProcess(program.pid, nonce);
  expect(identity).toMatchObject({
    pid: program.pid,
    groupId: program.pid,
    mainProcess: { pid: process.pid },
  });
  expect(identity.members).toHaveLength(2);
  // This starts a second sleep that the identity does not list. The kill must find it in a fresh
  // table, or the group would not be empty below.
  program.stdin?.write('\n');
  await once(program.stdout as NodeJS.ReadableStream, 'data');
  await killOwnedProcess(identity);
  expect(program.signalCode).toBe('SIGKILL');
  expect((await currentSystem().listProcesses()).filter(({ groupId }) => groupId === program.pid)).toEqual(
    [],
  );
});

test.skipIf(process.platform === 'win32')('nothing is owned or killed without its mark', async () => {
  const nonce = randomUUID();
  // Without a group of its own the program shares that of the test, so its group number differs
  // from its pid and the capture refuses it, although mark and parent are right.
  const inOurGroup = await startProgram(nonce, { detached: false });
  const program = await startProgram(nonce);
  await expect(captureOwnedProcess(inOurGroup.pid, nonce)).rejects.toThrow(unconfirmed);
  inOurGroup.stdin?.end();
  await once(inOurGroup, 'exit');
  await expect(captureOwnedProcess(program.pid, randomUUID())).rejects.toThrow(unconfirmed);
  // The parent of the test process is neither its child nor marked.
  await expect(captureOwnedProcess(process.ppid, nonce)).rejects.toThrow(unconfirmed);

  // Number and start time still fit, but the mark looked for is no longer the one on the command
  // line.
  const identity = { ...(await captureOwnedProcess(program.pid, nonce)), nonce: randomUUID() };
  const system = currentSystem();
  await killOwnedProcess(identity, {
    ...system,
    // A process without the mark is only waited for, until it ends in its own way.
    async readCommandLine(pid) {
      const commandLine = await system.readCommandLine(pid);
      // The negative number addresses the whole group. The signal comes from the test itself,
      // after the first look has found the program running, so SIGTERM below shows that no SIGKILL
      // was sent.
      process.kill(-program.pid, 'SIGTERM');
      return commandLine;
    },
  });
  expect(program.signalCode).toBe('SIGTERM');
});

const today = 'Wed Dec 9 20:03:12 2026';
const identity: OwnedProcessIdentity = {
  schemaVersion: 1,
  platform: 'linux',
  pid: 70,
  startedAt: today,
  nonce: '5f0c6a52-6f0e-4a39-8a0e-3c8a6b1f2d11',
  mainProcess: { pid: 60, startedAt: today },
  groupId: 70,
  members: [
    { pid: 70, startedAt: today },
    { pid: 71, startedAt: today },
  ],
};
/**
 * A record for Windows is valid only with a null group.
 */
const onWindows: OwnedProcessIdentity = { ...identity, platform: 'win32', groupId: null };
const running = (pid: number, groupId: number | null, startedAt = today): ProcessTableEntry => ({
  pid,
  parentId: 1,
  groupId,
  startedAt,
});
const anHour = 3_600_000;

function systemWith(table: ProcessTableEntry[], changes: Partial<ProcessSystem> = {}): ProcessSystem {
  return {
    platform: 'linux',
    listProcesses: async () => table,
    readCommandLine: async () => '',
    readAllCommandLines: async () => 'somebody else',
    killTree: async () => {},
    // The computer starts at 19:03:12, an hour before the recorded process, so by default the
    // record belongs to the present boot.
    bootedAt: () => Date.parse(`${today} UTC`) - anHour,
    ...changes,
  };
}

const later = 'Wed Dec 9 22:00:00 2026';
/**
 * Here the start is at 21:03:12. The recorded 20:03:12 plus two seconds lies before it, so the
 * record counts as older than the boot.
 */
const restarted = { bootedAt: () => Date.parse(`${today} UTC`) + anHour };
// The rows follow the order of the checks: a member with the same number and start time, then
// anything in group 70, then the boot time, and last the mark. Process 71 with a later start and
// in group 1 passes them as gone, whereas 72 in group 70 holds the run, though it was never
// recorded.
test.each<[string, boolean, OwnedProcessIdentity, ProcessSystem]>([
  ['a member runs', false, identity, systemWith([running(71, 1)])],
  ['nothing of it runs', true, identity, systemWith([running(80, 80)])],
  ['a member has its number from another program', true, identity, systemWith([running(71, 1, later)])],
  ['something runs in its group', false, identity, systemWith([running(72, 70, later)])],
  ['its group is from before a restart', true, identity, systemWith([running(70, 70, later)], restarted)],
  [
    'a clock set right makes it look older than the start',
    false,
    identity,
    systemWith([running(70, 70, later)], {
      ...restarted,
      // The boot time alone would call this group foreign; the mark still found on a command line
      // overrules that.
      readAllCommandLines: async () => `chrome ${runOwnerArgument(identity.nonce)}`,
    }),
  ],
  ['a member runs on Windows', false, onWindows, systemWith([running(71, null)], { platform: 'win32' })],
  ['nothing of it runs on Windows', true, onWindows, systemWith([], { platform: 'win32' })],
])('when %s, a recorded process is gone: %s', async (_when, isGone, recorded, system) => {
  expect(await isOwnedProcessGone(recorded, system)).toBe(isGone);
});

test('only another process of the application has to be gone before its runs are cleaned up', async () => {
  const startedBy = (pid: number) => ({ ...identity, mainProcess: { pid, startedAt: today } });
  // Both main processes are in the table with matching start times. Process 60 blocks the cleanup,
  // while the test's own number is exempt.
  const system = systemWith([running(60, 60), running(process.pid, 1)]);
  await expect(assertPreviousMainGone(startedBy(60), system)).rejects.toThrow(unconfirmed);
  await assertPreviousMainGone(startedBy(process.pid), system);
});

test('what another system recorded proves nothing here', async () => {
  await expect(isOwnedProcessGone(onWindows, systemWith([]))).rejects.toThrow(unconfirmed);
});
