import { useEffect, useEffectEvent, useState } from 'react';

/**
 * What was typed when a session ended by itself. It waits in memory alone, under the user and server it belongs to,
 * until the same user is back; nobody else is shown it.
 */
let keptWork = new Map<string, Map<string, unknown>>();
const openForms = new Map<string, () => unknown>();
let owner = '';

/** Says whose forms open from now on. */
export function setWorkOwner(next: string): void {
  owner = next;
}

/** Keeps what the open forms hold unsaved, before these are gone. */
export function keepUnsavedWork(): void {
  const work = new Map(keptWork.get(owner));
  for (const [name, read] of openForms) {
    const unsaved = read();
    if (unsaved !== undefined) work.set(name, unsaved);
  }
  keptWork.set(owner, work);
}

/** Keeps what a form that is already gone failed to save, until it opens again. */
export function keepFailedWork(name: string, work: unknown): void {
  keptWork.set(owner, new Map(keptWork.get(owner)).set(name, work));
}

export function forgetKeptWork(): void {
  // A screen that is about to close may still hold on to the old ones.
  keptWork = new Map();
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

/**
 * Answers what the screen held when it was last closed. It is for screens that are left and come back to all the
 * time, without a question; here too the work waits for the same user alone.
 */
export function useLastingWork<Work>(name: string, readWork: () => Work): Work | undefined {
  const [kept] = useState(() => keptWork.get(owner)?.get(name) as Work | undefined);
  const read = useEffectEvent(readWork);
  useEffect(() => {
    // By the time that it closes another user may have signed in.
    const [writer, works] = [owner, keptWork];
    return () => void works.set(writer, new Map(works.get(writer)).set(name, read()));
  }, [name]);
  return kept;
}
