import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import type { LocalIdentity } from '../../../core/session/local-identity.ts';
import { OUTBOX_FILE_NAME } from '../outbox/outbox-file-name.ts';

const mostTransfers = 5000;

export type OutboxFileActivity = {
  /** The attempts that are carried out at this moment. */
  activeAttempts: Set<string>;
  /** How many events of an attempt are on their way to the server. */
  eventTransfers: Map<string, number>;
  /** The attempts whose events the server will never take. */
  refusedAttempts: Set<string>;
};

/** What the worker does with the outbox files right now, so that nobody takes its work for something left behind. */
export class OutboxActivity {
  /** The agent that the account has now, as soon as it has looked for a run. Others can never send what they left. */
  agentId: string | undefined;
  readonly #files = new Map<string, OutboxFileActivity>();

  execution(identity: LocalIdentity, fileName: string, attemptId: string, isActive: boolean): void {
    this.#change(identity, fileName, attemptId, ({ activeAttempts }) => {
      if (isActive) activeAttempts.add(attemptId);
      else activeAttempts.delete(attemptId);
    });
  }

  transfer(identity: LocalIdentity, fileName: string, attemptId: string, count: number): void {
    if (!Number.isSafeInteger(count) || count < 0 || count > mostTransfers) return;
    this.#change(identity, fileName, attemptId, ({ eventTransfers }) => {
      if (count > 0) eventTransfers.set(attemptId, count);
      else eventTransfers.delete(attemptId);
    });
  }

  refuse(identity: LocalIdentity, fileName: string, attemptId: string): void {
    this.#change(identity, fileName, attemptId, ({ refusedAttempts }) => refusedAttempts.add(attemptId));
  }

  read(identity: LocalIdentity, fileName: string): OutboxFileActivity {
    const known = this.#files.get(keyOf(identity, fileName));
    return {
      activeAttempts: new Set(known?.activeAttempts),
      eventTransfers: new Map(known?.eventTransfers),
      refusedAttempts: new Set(known?.refusedAttempts),
    };
  }

  #change(
    identity: LocalIdentity,
    fileName: string,
    attemptId: string,
    change: (activity: OutboxFileActivity) => unknown,
  ): void {
    const key = keyOf(identity, fileName);
    if (!ScopeId.safeParse(attemptId).success) return;
    const activity = this.read(identity, fileName);
    change(activity);
    const isBusy = Object.values(activity).some(({ size }) => size > 0);
    if (isBusy) this.#files.set(key, activity);
    else this.#files.delete(key);
  }
}

function keyOf({ serverUrl, userId }: LocalIdentity, fileName: string): string {
  if (!OUTBOX_FILE_NAME.test(fileName)) throw new Error('LOCAL_OUTBOX_UNAVAILABLE');
  return JSON.stringify([serverUrl, userId, fileName]);
}
