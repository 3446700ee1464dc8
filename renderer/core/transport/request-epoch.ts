let epoch = 0;
const cancelInFlight = new Set<() => void>();

/** Names the desktop session that a bridge call belongs to: a changed epoch means its session has ended. */
export function getRequestEpoch(): number {
  return epoch;
}

/** Cancels all requests of the session so far. Only `PageSessionKeeper` calls this, when user or server change. */
export function advanceRequestEpoch(): void {
  epoch += 1;
  const cancellations = [...cancelInFlight];
  cancelInFlight.clear();
  for (const cancel of cancellations) cancel();
}

/** Has `cancel` called when the session changes, until the returned function is called. */
export function cancelWithSession(cancel: () => void): () => void {
  cancelInFlight.add(cancel);
  return () => void cancelInFlight.delete(cancel);
}
