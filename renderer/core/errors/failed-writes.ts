import { useSyncExternalStore } from 'react';
import { noteOpenWork } from '../session/open-work.ts';

/** A write that wasn't stored, until it is or the user gives it up. */
export type FailedWrite = {
  /** What the user wrote or did. */
  what: string;
  /** Why it wasn't stored. */
  reason: string;
  retry?: () => void;
  /** What somebody else has stored there meanwhile. To try again is then to undo that. */
  theirs?: string;
};

let writes: readonly FailedWrite[] = [];
const listeners = new Set<() => void>();
let endOpenWork = () => {};

function change(next: readonly FailedWrite[]): void {
  writes = next;
  endOpenWork();
  if (writes.length > 0) endOpenWork = noteOpenWork();
  for (const listener of listeners) listener();
}

export const keepFailedWrite = (write: FailedWrite): void => change([...writes, write]);

export const dropFailedWrite = (write: FailedWrite): void =>
  change(writes.filter((other) => other !== write));

export const forgetFailedWrites = (): void => change([]);

export const failedWrites = () => writes;

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const useFailedWrites = () => useSyncExternalStore(subscribe, failedWrites);
