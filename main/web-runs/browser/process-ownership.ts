import { setTimeout as wait } from 'node:timers/promises';
import { z } from 'zod';
import { Uuid } from '../../../shared/contracts/primitives.ts';
import { isSameProcess, OwnedProcessIdentity, type ProcessRef } from './owned-process-identity.ts';
import { assertConfirmed } from './processes/cleanup-unconfirmed.ts';
import { currentSystem } from './processes/current-system.ts';
import type { ProcessSystem, ProcessTableEntry } from './processes/process-system.ts';
import { collectProcessTree } from './processes/process-tree.ts';

const Pid = z.int().positive();
const goneWithinMs = 5000;

/** The word on a command line that tells a run's own process from every other. */
export const runOwnerArgument = (nonce: string) => `--vostrel-run-owner=${nonce}`;

export async function hasRunOwnerArgument(
  { pid }: { pid: number },
  nonce: string,
  system: ProcessSystem = currentSystem(),
): Promise<boolean> {
  try {
    return (await system.readCommandLine(pid)).trim().split(/\s+/).includes(runOwnerArgument(nonce));
  } catch {
    return false;
  }
}

/** Records a child of this process with its tree, once its command line proves that it is the run's. */
export async function captureOwnedProcess(
  pid: number,
  nonce: string,
  system: ProcessSystem = currentSystem(),
): Promise<OwnedProcessIdentity> {
  Pid.parse(pid);
  Uuid.parse(nonce);
  const [table, isRunOwner] = await Promise.all([
    system.listProcesses(),
    hasRunOwnerArgument({ pid }, nonce, system),
  ]);
  const owned = table.find((entry) => entry.pid === pid);
  const self = table.find((entry) => entry.pid === process.pid);
  assertConfirmed(isRunOwner && owned !== undefined && self !== undefined && owned.parentId === self.pid);
  return identify({ table, root: owned, nonce, mainProcess: self, platform: system.platform });
}

/** The record of a process that is proven to be a run's own. */
export function identify({
  table,
  root,
  nonce,
  mainProcess,
  platform,
}: {
  table: readonly ProcessTableEntry[];
  root: ProcessTableEntry;
  nonce: string;
  mainProcess: ProcessRef;
  platform: ProcessSystem['platform'];
}): OwnedProcessIdentity {
  assertConfirmed(root.startedAt !== 'UNKNOWN' && mainProcess.startedAt !== 'UNKNOWN');
  return OwnedProcessIdentity.parse({
    schemaVersion: 1,
    platform,
    ...toRef(root),
    nonce,
    mainProcess: toRef(mainProcess),
    groupId: root.groupId,
    members: collectProcessTree(table, root).map(toRef),
  });
}

/** Where there are no process groups, a process counts as gone once nothing that was recorded of it is left. */
export async function isOwnedProcessGone(
  identity: OwnedProcessIdentity,
  system: ProcessSystem = currentSystem(),
): Promise<boolean> {
  const { members, groupId, platform } = OwnedProcessIdentity.parse(identity);
  assertConfirmed(platform === system.platform);
  const table = await system.listProcesses();
  if (table.some((entry) => members.some((member) => isSameProcess(entry, member)))) return false;
  if (groupId === null) return true;
  return !table.some((entry) => entry.groupId === groupId) || isFromEarlierBoot(identity, system);
}

export async function awaitOwnedProcessGone(
  identity: OwnedProcessIdentity,
  system: ProcessSystem = currentSystem(),
): Promise<void> {
  await awaitGone(() => isOwnedProcessGone(identity, system), goneWithinMs);
}

/** The last look begins when the time is over: a look may take longer than the end that it is about. */
async function awaitGone(isGone: () => Promise<boolean>, withinMs: number): Promise<void> {
  const deadline = performance.now() + withinMs;
  for (;;) {
    const lookedAt = performance.now();
    if (await isGone()) return;
    assertConfirmed(lookedAt < deadline);
    await wait(50);
  }
}

/**
 * Kills a recorded process with all that it started, and fails unless all have ended. A process that is not proven to
 * be the recorded one is only waited for.
 */
export async function killOwnedProcess(
  identity: OwnedProcessIdentity,
  system: ProcessSystem = currentSystem(),
): Promise<void> {
  if (await isOwnedProcessGone(identity, system)) return;
  const table = await system.listProcesses();
  const root = table.find((entry) => isSameProcess(entry, identity));
  if (root?.groupId !== identity.groupId || !(await hasRunOwnerArgument(root, identity.nonce, system)))
    return awaitOwnedProcessGone(identity, system);

  const merged = withMembers(identity, collectProcessTree(table, root));
  await system.killTree(root);
  await awaitOwnedProcessGone(merged, system);
}

/** Adds what a process started since it was recorded. */
export function withMembers(
  identity: OwnedProcessIdentity,
  found: readonly ProcessRef[],
): OwnedProcessIdentity {
  const added = found.filter((entry) => !identity.members.some((member) => isSameProcess(entry, member)));
  return OwnedProcessIdentity.parse({ ...identity, members: [...identity.members, ...added.map(toRef)] });
}

/**
 * Waits until no process has one of the marks on its command line. This has to do where nothing has recorded what was
 * started. A list that cannot be read proves nothing.
 */
export async function awaitNothingMarked(
  nonces: readonly string[],
  withinMs = goneWithinMs,
  system: ProcessSystem = currentSystem(),
): Promise<void> {
  await awaitGone(async () => {
    const commandLines = await system.readAllCommandLines().catch(() => undefined);
    return commandLines !== undefined && !nonces.some((nonce) => commandLines.includes(nonce));
  }, withinMs);
}

/**
 * Fails as long as an earlier process of the application runs that has started this one, as it may still act on it. The
 * present process cleans up only once its own run has ended.
 */
export async function assertPreviousMainGone(
  identity: OwnedProcessIdentity,
  system: ProcessSystem = currentSystem(),
): Promise<void> {
  const { mainProcess, platform } = OwnedProcessIdentity.parse(identity);
  assertConfirmed(platform === system.platform);
  const table = await system.listProcesses();
  const isRunning = table.some((entry) => entry.pid !== process.pid && isSameProcess(entry, mainProcess));
  assertConfirmed(!isRunning);
}

/** Whether the process is from before the computer's last start: its group's number may belong to another one now. */
async function isFromEarlierBoot(
  { startedAt, nonce }: OwnedProcessIdentity,
  system: ProcessSystem,
): Promise<boolean> {
  // Both times are in whole seconds, and no computer starts within two.
  if (!(Date.parse(`${startedAt} UTC`) + 2000 < system.bootedAt())) return false;
  // If the clock was corrected since, a process of the present start can look as old.
  return !(await system.readAllCommandLines()).includes(runOwnerArgument(nonce));
}

const toRef = ({ pid, startedAt }: ProcessRef): ProcessRef => ({ pid, startedAt });
