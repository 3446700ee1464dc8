import { useState } from 'react';
import { readStored, writeStored } from '../core/session/page-storage.ts';

/** A value that the page keeps under a key; undefined when nothing readable is stored there. */
export function useStoredPreference(key: string): [unknown, (value: unknown) => void] {
  const [kept, setKept] = useState(() => ({ key, value: read(key) }));
  // Another key is read before anything is drawn with the value of the former one.
  const current = kept.key === key ? kept : { key, value: read(key) };
  if (current !== kept) setKept(current);
  return [
    current.value,
    (value) => {
      writeStored(key, JSON.stringify(value));
      setKept({ key, value });
    },
  ];
}

function read(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}
