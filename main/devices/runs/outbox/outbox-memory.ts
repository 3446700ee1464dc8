/** What one process knows of the outbox files that it has opened before. */
export class OutboxMemory {
  /** Files whose sent records have been checked: nothing changes them but this process. */
  readonly checkedFiles = new Set<string>();
  readonly begunAttempts = new Set<string>();
  /** Whose records the server has refused for good. */
  readonly refusedAttempts = new Set<string>();
}

export const ownMemory = new OutboxMemory();
