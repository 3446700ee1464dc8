/**
 * How much work would be lost if the application ended now: text that isn't saved yet, and writes that still wait
 * for their answer. Each user's work is counted apart, as nobody is asked about somebody else's.
 */
const counts = new Map<string, number>();
const listeners = new Set<() => void>();
let owner = '';

/**
 * Sets to whom the work belongs that begins from now on. While nobody is signed in it stays with the last user, who
 * may come back to it.
 */
export function setWorkOwner(next: string): void {
  tellChange(() => {
    owner = next;
  });
}

export const workOwner = (): string => owner;

/** Counts one more piece of open work, until the returned function is called. */
export function noteOpenWork(): () => void {
  const worker = owner;
  let isOpen = true;
  count(worker, 1);
  return () => {
    // Typed text may go on at once as a write, which is noticed only then. Whoever waits to quit must see no gap.
    if (isOpen) setTimeout(() => count(worker, -1));
    isOpen = false;
  };
}

const count = (worker: string, difference: number) =>
  tellChange(() => counts.set(worker, (counts.get(worker) ?? 0) + difference));

function tellChange(change: () => void): void {
  const hadWork = hasOpenWork();
  change();
  if (hasOpenWork() !== hadWork) for (const listener of listeners) listener();
}

export const hasOpenWork = (): boolean => (counts.get(owner) ?? 0) > 0;

/** Calls the listener whenever open work begins or ends. */
export function onOpenWorkChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
