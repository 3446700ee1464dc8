/** A new place in an order, named by the records on either side; null at the ends. */
export type ReorderNeighbours = { movedId: string; beforeId: string | null; afterId: string | null };

export function reorderNeighbours(
  orderedIds: readonly string[],
  movedId: string,
): ReorderNeighbours | undefined {
  const place = orderedIds.indexOf(movedId);
  if (place < 0) return undefined;
  return { movedId, beforeId: orderedIds[place - 1] ?? null, afterId: orderedIds[place + 1] ?? null };
}
