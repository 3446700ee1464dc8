/*
 * Compares a listing of the process table with the marks on command lines, to decide which
 * processes belong to a run. The first check yields the browser's identity before the gate asks
 * for its permit. The second is repeated while the gate waits: it answers false for an ended
 * worker, but throws for a record from another platform.
 */
import { Uuid } from '../../../../shared/contracts/primitives.ts';
import { isSameProcess, OwnedProcessIdentity } from '../owned-process-identity.ts';
import { hasRunOwnerArgument, identify } from '../process-ownership.ts';
import { assertConfirmed } from '../processes/cleanup-unconfirmed.ts';
import { currentSystem } from '../processes/current-system.ts';

/** Proves that the shell which started this process belongs to the run, and records it as the browser that it becomes. */
export async function verifyGateProcess(
  browserNonce: string,
  worker: OwnedProcessIdentity,
): Promise<OwnedProcessIdentity> {
  Uuid.parse(browserNonce);
  const system = currentSystem();
  const { platform } = OwnedProcessIdentity.parse(worker);
  assertConfirmed(platform !== 'win32' && platform === system.platform);

  const { pid, ppid } = process;
  const [table, isShellMarked, isWorkerMarked] = await Promise.all([
    system.listProcesses(),
    hasRunOwnerArgument({ pid: ppid }, browserNonce),
    hasRunOwnerArgument(worker, worker.nonce),
  ]);
  const gate = table.find((entry) => entry.pid === pid);
  const shell = table.find((entry) => entry.pid === ppid);
  // The group must bear the shell's own number, for example shell 70 and gate 71 both in group 70.
  // The identity made below demands such a root.
  assertConfirmed(gate?.parentId === ppid && gate.groupId === ppid);
  assertConfirmed(shell?.groupId === ppid && isShellMarked);
  // Once the worker has ended, the shell has another parent, so this link is demanded only while
  // the table lists the worker.
  if (table.some((entry) => isSameProcess(entry, worker)))
    assertConfirmed(shell.parentId === worker.pid && isWorkerMarked);
  return identify({ table, root: shell, nonce: browserNonce, mainProcess: worker, platform });
}

export async function isWorkerAlive(worker: OwnedProcessIdentity): Promise<boolean> {
  const system = currentSystem();
  const { platform, groupId, nonce } = OwnedProcessIdentity.parse(worker);
  assertConfirmed(platform === system.platform);
  const [table, isMarked] = await Promise.all([system.listProcesses(), hasRunOwnerArgument(worker, nonce)]);
  return isMarked && table.some((entry) => isSameProcess(entry, worker) && entry.groupId === groupId);
}
