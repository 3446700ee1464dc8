const eventName = 'vostrel:desktop-session-expired';

/** Says that the service no longer accepts the session; the login gate listens. */
export function announceSessionExpired(): void {
  window.dispatchEvent(new Event(eventName));
}

export function onSessionExpired(listener: () => void): () => void {
  window.addEventListener(eventName, listener);
  return () => window.removeEventListener(eventName, listener);
}
