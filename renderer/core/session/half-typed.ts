import { noteOpenWork, workOwner } from './open-work.ts';

/** Text in a small field that hasn't been sent. */
export type HalfTyped<Seen = unknown> = {
  text: string;
  /** What the user saw when the field opened. */
  seen: Seen;
};

/**
 * Half-typed text of fields that come and go with the screen around them. It lasts in memory until it is sent or given
 * up, is shown to nobody but the same user, and counts as open work.
 */
const texts = new Map<string, HalfTyped & { endOpenWork: () => void }>();

const prefixOf = (room: string) => `${workOwner()} ${room} `;

export function findHalfTyped<Seen>(room: string, field: string): HalfTyped<Seen> | undefined {
  return texts.get(prefixOf(room) + field) as HalfTyped<Seen> | undefined;
}

/** The fields of a room that hold half-typed text. */
export function halfTypedFields(room: string): string[] {
  const prefix = prefixOf(room);
  return [...texts.keys()].flatMap((key) => (key.startsWith(prefix) ? key.slice(prefix.length) : []));
}

export function keepHalfTyped(room: string, field: string, work: HalfTyped): void {
  const key = prefixOf(room) + field;
  const endOpenWork = texts.get(key)?.endOpenWork ?? noteOpenWork();
  texts.set(key, { ...work, endOpenWork });
}

export function dropHalfTyped(room: string, field: string): void {
  const key = prefixOf(room) + field;
  texts.get(key)?.endOpenWork();
  texts.delete(key);
}

export function forgetHalfTyped(): void {
  for (const { endOpenWork } of texts.values()) endOpenWork();
  texts.clear();
}
