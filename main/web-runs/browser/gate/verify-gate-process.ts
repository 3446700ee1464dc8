import { Uuid } from '../../../../shared/contracts/primitives.ts';
import { isSameProcess, OwnedProcessIdentity } from '../owned-process-identity.ts';
import { hasRunOwnerArgument, identify } from '../process-ownership.ts';
import { confirm } from '../processes/cleanup-unconfirmed.ts';
import { currentSystem } from '../processes/current-system.ts';

/** Proves that the shell which started this process belongs to the run, and records it as the browser that it becomes. */
export async function verifyGateProcess(
  browserNonce: string,
  worker: OwnedProcessIdentity,
): Promise<OwnedProcessIdentity> {
  Uuid.parse(browserNonce);
  const system = currentSystem();
  const { platform } = OwnedProcessIdentity.parse(worker);
  confirm(platform !== 'win32' && platform === system.platform);

  const table = await system.listProcesses();
  const gate = table.find(({ pid }) => pid === process.pid);
  const shell = table.find(({ pid }) => pid === gate?.parentId);
  confirm(gate !== undefined && shell !== undefined);
  confirm(shell.groupId === shell.pid && gate.groupId === shell.pid);
  confirm(await hasRunOwnerArgument(shell, browserNonce));
  const found = table.find((entry) => isSameProcess(entry, worker));
  if (found) confirm(shell.parentId === found.pid && (await hasRunOwnerArgument(found, worker.nonce)));
  return identify({ table, root: shell, nonce: browserNonce, mainProcess: worker, platform });
}

export async function isWorkerAlive(worker: OwnedProcessIdentity): Promise<boolean> {
  const system = currentSystem();
  const { platform, groupId, nonce } = OwnedProcessIdentity.parse(worker);
  confirm(platform === system.platform);
  const found = (await system.listProcesses()).find((entry) => isSameProcess(entry, worker));
  return found?.groupId === groupId && (await hasRunOwnerArgument(found, nonce));
}
