import { useEffect, useEffectEvent, useState } from 'react';
import { hasOpenWork, noteOpenWork, workOwner } from './open-work.ts';

/**
 * What was typed when a session ended by itself, for each pair of user and server. It is kept in memory only, and
 * shown to nobody but the same user.
 */
let keptWork = new Map<string, Map<string, unknown>>();
/** The same form may be open in two places. */
const openForms = new Set<() => void>();
/** Text that waits for its form to open again is lost with the application, so it counts as open work. */
const waitingText = new Map<string, () => void>();

/** Keeps what the open forms hold, which are about to close. */
export function keepUnsavedWork(): void {
  for (const keepForm of openForms) keepForm();
}

function keep(name: string, work: unknown, isUnsaved: boolean): void {
  const owner = workOwner();
  keptWork.set(owner, new Map(keptWork.get(owner)).set(name, work));
  countWaiting(name, isUnsaved);
}

function countWaiting(name: string, isUnsaved: boolean): void {
  const key = `${workOwner()} ${name}`;
  if (waitingText.has(key) === isUnsaved) return;
  if (isUnsaved) waitingText.set(key, noteOpenWork());
  else {
    waitingText.get(key)?.();
    waitingText.delete(key);
  }
}

export function forgetKeptWork(): void {
  // A new map, as a screen that is about to close may still write into the old one.
  keptWork = new Map();
  for (const end of waitingText.values()) end();
  waitingText.clear();
}

const findKept = <Work>(name: string) => keptWork.get(workOwner())?.get(name) as Work | undefined;

/**
 * Returns what was kept for this form when it opens; `readWork` is called when the session ends. A mere choice, which
 * is no loss, isn't `isUnsaved`.
 */
export function useKeptWork<Work>(
  name: string,
  readWork: () => Work | undefined,
  isUnsaved = true,
): Work | undefined {
  const [kept] = useState(() => findKept<Work>(name));
  const keepForm = useEffectEvent(() => {
    const work = readWork();
    if (work !== undefined) keep(name, work, isUnsaved);
  });
  useEffect(() => {
    keptWork.get(workOwner())?.delete(name);
    countWaiting(name, false);
    const form = () => keepForm();
    openForms.add(form);
    return () => void openForms.delete(form);
  }, [name]);
  return kept;
}

/**
 * A state that says what the user has open. Who lost the session while typing finds it open again, or the text would
 * wait where nobody sees it.
 */
export function useKeptPlace<Place>(name: string, initial: Place) {
  const readPlace = (): { place: Place } | undefined => (hasOpenWork() ? { place } : undefined);
  const kept = useKeptWork(name, readPlace, false);
  const [place, setPlace] = useState<Place>(kept ? kept.place : initial);
  return [place, setPlace] as const;
}

/**
 * Returns what the screen held when it was last closed, for screens that users leave and come back to all the time
 * without a question. This work too is shown to nobody but the same user. While it is unsaved, it counts as open work,
 * also behind another screen.
 */
export function useLastingWork<Work>(
  name: string,
  readWork: () => Work,
  isUnsaved: () => boolean,
): Work | undefined {
  const [kept] = useState(() => findKept<Work>(name));
  const read = useEffectEvent(readWork);
  useEffect(() => {
    // When the screen closes, another user may have signed in already.
    const [writer, works] = [workOwner(), keptWork];
    works.get(writer)?.delete(name);
    return () => void works.set(writer, new Map(works.get(writer)).set(name, read()));
  }, [name]);
  useEffect(() => countWaiting(name, isUnsaved()));
  return kept;
}

/** Changes such work while its screen is closed or hidden, where no effect notices that it was saved meanwhile. */
export function changeLastingWork<Work>(
  name: string,
  change: (work: Work) => Work,
  isUnsaved: (work: Work) => boolean,
): void {
  const work = findKept<Work>(name);
  if (work === undefined) return;
  const changed = change(work);
  keep(name, changed, isUnsaved(changed));
}
