import { useEffect, useEffectEvent, useState } from 'react';
import { noteOpenWork } from './open-work.ts';

/**
 * What was typed when a session ended by itself, for each pair of user and server. It is kept in memory only, and
 * shown to nobody but the same user.
 */
let keptWork = new Map<string, Map<string, unknown>>();
/** The same form may be open in two places. */
const openForms = new Set<{ name: string; read: () => unknown }>();
let owner = '';
/** Text that waits for its form to open again is lost with the application, so it counts as open work. */
const waitingText = new Map<string, () => void>();

/** Sets to whom the forms belong that open from now on. */
export function setWorkOwner(next: string): void {
  owner = next;
}

export const workOwner = (): string => owner;

/** Keeps the unsaved text of the open forms, which are about to close. */
export function keepUnsavedWork(): void {
  for (const { name, read } of openForms) {
    const unsaved = read();
    if (unsaved !== undefined) keep(name, unsaved);
  }
}

/** Keeps what a form failed to save after it had closed, until it opens again. */
export function keepFailedWork(name: string, work: unknown): void {
  keep(name, work);
}

function keep(name: string, work: unknown): void {
  endWaiting(name);
  keptWork.set(owner, new Map(keptWork.get(owner)).set(name, work));
  waitingText.set(`${owner} ${name}`, noteOpenWork());
}

function endWaiting(name: string): void {
  waitingText.get(`${owner} ${name}`)?.();
}

export function forgetKeptWork(): void {
  // A new map, as a screen that is about to close may still write into the old one.
  keptWork = new Map();
  for (const end of waitingText.values()) end();
}

/** Returns what was kept for this form when it opens; `readUnsaved` is called when the session ends. */
export function useKeptWork<Work>(name: string, readUnsaved: () => Work | undefined): Work | undefined {
  const [kept] = useState(() => keptWork.get(owner)?.get(name) as Work | undefined);
  const read = useEffectEvent(readUnsaved);
  useEffect(() => {
    keptWork.get(owner)?.delete(name);
    endWaiting(name);
    const form = { name, read: () => read() };
    openForms.add(form);
    return () => void openForms.delete(form);
  }, [name]);
  return kept;
}

/**
 * Returns what the screen held when it was last closed, for screens that users leave and come back to all the time
 * without a question. This work too is shown to nobody but the same user.
 */
export function useLastingWork<Work>(name: string, readWork: () => Work): Work | undefined {
  const [kept] = useState(() => keptWork.get(owner)?.get(name) as Work | undefined);
  const read = useEffectEvent(readWork);
  useEffect(() => {
    // When the screen closes, another user may have signed in already.
    const [writer, works] = [owner, keptWork];
    return () => void works.set(writer, new Map(works.get(writer)).set(name, read()));
  }, [name]);
  return kept;
}
