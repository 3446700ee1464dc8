import { useSyncExternalStore } from 'react';
import { noteOpenWork } from '../session/open-work.ts';

type UnstoredWrite = {
  /** What the user wrote or did. */
  what: string;
  /** Why it wasn't stored. */
  reason: string;
  retry?: () => void;
  /** What was sent, from which some writes can be made anew after the next sign-in. */
  sent?: unknown;
  /** What somebody else has stored there meanwhile. To try again is then to undo that. */
  theirs?: string;
  /** Tells of that where the value itself says nothing to a user. */
  conflict?: string | undefined;
  /** The thing that was chosen, of which only the last choice counts. */
  choice?: string;
};

/** A write that wasn't stored, until it is or the user gives it up. */
export type FailedWrite = UnstoredWrite & { id: string };

let writes: readonly FailedWrite[] = [];
const listeners = new Set<() => void>();
let endOpenWork = () => {};

function change(next: readonly FailedWrite[]): void {
  writes = next;
  const endEarlier = endOpenWork;
  endOpenWork = writes.length > 0 ? noteOpenWork() : () => {};
  endEarlier();
  for (const listener of listeners) listener();
}

export const keepFailedWrite = (write: UnstoredWrite): void =>
  change([...writes, { ...write, id: crypto.randomUUID() }]);

export const dropFailedWrite = (write: FailedWrite): void =>
  change(writes.filter(({ id }) => id !== write.id));

/** Drops what a later choice has replaced. */
export const dropReplacedWrites = (choice: string | undefined): void => {
  if (choice !== undefined && writes.some((write) => write.choice === choice))
    change(writes.filter((write) => write.choice !== choice));
};

export const forgetFailedWrites = (): void => change([]);

export const failedWrites = () => writes;

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const useFailedWrites = () => useSyncExternalStore(subscribe, failedWrites);
