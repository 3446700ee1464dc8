import { refuse } from './refusal.ts';
import type { Selection } from './selection.ts';
import type { Row, Table } from './table.ts';

type Ordered = Row & { displayOrder: number };

/** The place after the last of these. */
export function nextPlace(siblings: Selection<Ordered>): number {
  return siblings.count() === 0 ? 0 : siblings.highest('displayOrder') + 1;
}

/** Saves an order. The records' own versions stay: somebody who edits one of them loses nothing by it. */
export function putInOrder<T extends Ordered>(table: Table<T>, records: T[]): void {
  for (const [displayOrder, record] of records.entries()) {
    if (record.displayOrder === displayOrder) continue;
    table.change(record, { displayOrder, updatedAt: record.updatedAt } as Partial<T>);
  }
}

/** The siblings with the moved record between its new neighbours, who must still stand side by side. */
export function insertBetween<T extends Ordered>(
  siblings: T[],
  moved: T,
  { beforeId, afterId }: { beforeId: string | null; afterId: string | null },
): T[] {
  const others = siblings.filter((sibling) => sibling.id !== moved.id);
  const place = beforeId ? others.findIndex((sibling) => sibling.id === beforeId) + 1 : 0;
  const neighboursFit =
    (others[place]?.id ?? null) === afterId && (others[place - 1]?.id ?? null) === beforeId;
  if (!neighboursFit) refuse(409, 'api.error.reorder.anchorInvalid');
  return others.toSpliced(place, 0, moved);
}

/** These records in the order of their ids, which must name each of them once. */
export function inOrderOf<T extends Row>(ids: string[], records: T[]): T[] {
  const ordered = ids.flatMap((id) => records.find((record) => record.id === id) ?? []);
  const complete = ordered.length === ids.length && new Set(ids).size === records.length;
  return complete && ids.length === records.length ? ordered : refuse(400, 'api.error.reorder.idsInvalid');
}
