import { useEffect, useEffectEvent, useState } from 'react';

/**
 * What was typed when a session ended by itself. It waits in memory alone, under the user and server it belongs to,
 * until the same user is back; nobody else is shown it.
 */
const keptWork = new Map<string, Map<string, unknown>>();
const openForms = new Map<string, () => unknown>();
let owner = '';

/** Says whose forms open from now on. */
export function setWorkOwner(next: string): void {
  owner = next;
}

/** Keeps what the open forms hold unsaved, before these are gone. */
export function keepUnsavedWork(): void {
  const work = [...openForms].map(([name, read]) => [name, read()] as const);
  keptWork.set(owner, new Map(work.filter(([, unsaved]) => unsaved !== undefined)));
}

export function forgetKeptWork(): void {
  keptWork.clear();
}

/** Answers what was kept when this opens; `readUnsaved` is asked when the session ends. */
export function useKeptWork<Work>(name: string, readUnsaved: () => Work | undefined): Work | undefined {
  const [kept] = useState(() => keptWork.get(owner)?.get(name) as Work | undefined);
  const read = useEffectEvent(readUnsaved);
  useEffect(() => {
    keptWork.get(owner)?.delete(name);
    openForms.set(name, () => read());
    return () => void openForms.delete(name);
  }, [name]);
  return kept;
}
