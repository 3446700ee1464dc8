/**
 * The page's own storage. When it is full, locked or switched off, things are only forgotten: nothing depends on it.
 */
export function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Null removes what was stored. */
export function writeStored(key: string, text: string | null): void {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
  } catch {
    // At worst the next start doesn't come back to this state.
  }
}
