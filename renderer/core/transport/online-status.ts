import { useSyncExternalStore } from 'react';

/** Calls the listener whenever the window goes online or offline; the returned function ends that. */
export function subscribeOnlineStatus(listener: () => void): () => void {
  window.addEventListener('online', listener);
  window.addEventListener('offline', listener);
  return () => {
    window.removeEventListener('online', listener);
    window.removeEventListener('offline', listener);
  };
}

/** A platform that says nothing counts as online. */
export function isOnline(): boolean {
  return navigator.onLine !== false;
}

export function useOnlineStatus(): boolean {
  return useSyncExternalStore(subscribeOnlineStatus, isOnline);
}
