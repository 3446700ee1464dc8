const sessionBoundPrefixes = [
  'vostrel:desktop:last-project:',
  'vostrel:desktop:project-view:',
  'vostrel:designs-seen:',
  'vostrel:execution:',
];

/** Forgets what the page stored on behalf of a session; the user's own settings stay. */
export function clearPersistedDesktopState(): void {
  try {
    for (const key of Object.keys(localStorage)) {
      if (sessionBoundPrefixes.some((prefix) => key.startsWith(prefix))) localStorage.removeItem(key);
    }
    sessionStorage.clear();
  } catch {
    // Storage that cannot be reached holds nothing that a screen could show.
  }
}
