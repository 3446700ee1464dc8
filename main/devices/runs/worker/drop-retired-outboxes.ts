import { isSameAccount } from '../../../core/session/local-identity.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';
import { findOutboxFiles, removeLostOutboxes, removeOutboxFile } from '../outbox/outbox-files.ts';
import type { OutboxIdentity } from '../outbox/outbox-identity.ts';
import { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { wasTold } from '../outbox-summary/told-files.ts';

type Options = {
  folder: string;
  /** The agent that the account has now; all its others are revoked. */
  current: OutboxIdentity;
  /** Whether no device of this computer can be in use by an earlier run. */
  isEveryDeviceFree: () => Promise<boolean>;
  /** Tells the server that the device of another agent's attempt is free. */
  confirmCleanup: (agentId: string, attempt: LocalAttempt) => Promise<unknown>;
};

/**
 * Removes the outboxes of revoked agents, which can never send anything: once their devices are free, and the user was
 * told what they still hold. Without this, each time somebody signs out would leave some files for good.
 */
export async function dropRetiredOutboxes({ folder, current, ...options }: Options): Promise<void> {
  removeLostOutboxes(folder, current, current.agentId);
  for (const { path, owner } of findOutboxFiles(folder)) {
    if (!isSameAccount(owner, current) || owner.agentId === current.agentId) continue;
    const isKnown = wasTold(path);
    const outbox = await SqliteResultOutbox.open(path, owner).catch(() => undefined);
    if (!outbox) continue;
    let isEmpty: boolean;
    try {
      if (!(await settle(outbox, owner.agentId, options))) continue;
      isEmpty = outbox.getPending().length === 0 && outbox.artifacts.counts().pending === 0;
    } finally {
      outbox.close();
    }
    if (isEmpty || isKnown) removeOutboxFile(path);
  }
}

async function settle(
  outbox: SqliteResultOutbox,
  agentId: string,
  { isEveryDeviceFree, confirmCleanup }: Pick<Options, 'isEveryDeviceFree' | 'confirmCleanup'>,
): Promise<boolean> {
  const attempts = outbox.getUnsettledAttempts();
  if (attempts.length > 0 && !(await isEveryDeviceFree())) return false;
  for (const attempt of attempts) {
    await confirmCleanup(agentId, attempt);
    outbox.confirmCleanup(attempt.attemptId);
    outbox.noteRefusal(attempt.attemptId);
  }
  return true;
}
