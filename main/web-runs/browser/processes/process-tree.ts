import { assertConfirmed } from './cleanup-unconfirmed.ts';
import type { ProcessTableEntry } from './process-system.ts';

/** A process with all that it started, as far as the table still shows who started whom. */
export function collectProcessTree(
  table: readonly ProcessTableEntry[],
  root: ProcessTableEntry,
): ProcessTableEntry[] {
  assertConfirmed(root.groupId === null || root.groupId === root.pid);
  const byPid = new Map(table.map((entry) => [entry.pid, entry]));
  const pids = new Set([root.pid]);
  for (let size = 0; size < pids.size; ) {
    size = pids.size;
    for (const entry of table) {
      if (pids.has(entry.pid) || !pids.has(entry.parentId)) continue;
      if (root.groupId === null && isOlder(entry, byPid.get(entry.parentId))) continue;
      pids.add(entry.pid);
    }
  }
  return table.filter(
    ({ pid, groupId }) => pids.has(pid) || (root.groupId !== null && groupId === root.groupId),
  );
}

/**
 * Without groups a parent's number is all there is, and a system gives the number of an ended process to a new one: what
 * is older than its supposed parent is another program's child.
 */
function isOlder(child: ProcessTableEntry, parent: ProcessTableEntry | undefined): boolean {
  const age = Date.parse(child.startedAt) - Date.parse(parent?.startedAt ?? '');
  assertConfirmed(!Number.isNaN(age));
  return age < 0;
}
