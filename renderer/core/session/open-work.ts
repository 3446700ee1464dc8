/**
 * How much work would be lost if the application ended now: text that isn't saved yet, and writes that still wait
 * for their answer.
 */
let count = 0;
const listeners = new Set<() => void>();

/** Counts one more piece of open work, until the returned function is called. */
export function noteOpenWork(): () => void {
  let isOpen = true;
  change(1);
  return () => {
    // Typed text may go on at once as a write, which is noticed only then. Whoever waits to quit must see no gap.
    if (isOpen) setTimeout(() => change(-1));
    isOpen = false;
  };
}

function change(difference: number): void {
  const hadWork = hasOpenWork();
  count += difference;
  if (hasOpenWork() !== hadWork) for (const listener of listeners) listener();
}

export const hasOpenWork = (): boolean => count > 0;

/** Calls the listener whenever open work begins or ends. */
export function onOpenWorkChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
