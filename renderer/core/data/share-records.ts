import { replaceEqualDeep } from '@tanstack/react-query';

type Identified = { id?: unknown } | undefined;

/**
 * Structural sharing for snapshots of a whole project: records that a new reading left unchanged keep their
 * object, so that their rows need no redraw. They are found by id, as one insertion moves all that follow.
 */
export function shareRecords(before: unknown, after: unknown): unknown {
  if (!isSnapshot(before) || !isSnapshot(after)) return after;
  // An edit of the cached snapshot still holds the lists that it left alone; only a new reading needs comparing.
  const isEdit = Object.entries(after).some(
    ([name, value]) => Array.isArray(value) && value === before[name],
  );
  if (isEdit) return after;
  const shared = Object.entries(after).map(([name, value]) => {
    const known = before[name];
    const isList = Array.isArray(known) && Array.isArray(value);
    return [name, isList ? shareList(known, value) : replaceEqualDeep(known, value)] as const;
  });
  const isUnchanged = shared.every(([name, value]) => value === before[name]);
  return isUnchanged && Object.keys(before).length === shared.length ? before : Object.fromEntries(shared);
}

function shareList(before: Identified[], after: Identified[]): unknown[] {
  if (before === after) return before;
  let places: Map<unknown, number> | undefined;
  let shift = 0;
  const shared = after.map((record, index) => {
    if (before[index + shift]?.id !== record?.id) {
      places ??= new Map(before.map((known, place) => [known?.id, place]));
      const place = places.get(record?.id);
      if (place === undefined) return record;
      shift = place - index;
    }
    return replaceEqualDeep(before[index + shift], record);
  });
  const isUnchanged =
    before.length === shared.length && shared.every((record, index) => record === before[index]);
  return isUnchanged ? before : shared;
}

function isSnapshot(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
