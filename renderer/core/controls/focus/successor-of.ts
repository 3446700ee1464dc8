/**
 * The row that takes the place of one that is gone: the first of those after it that is left, or else what stands
 * there now.
 */
export function successorOf(
  key: string,
  before: readonly string[],
  now: readonly string[],
): string | undefined {
  const left = new Set(now);
  const place = before.indexOf(key);
  const isLeft = (row: string) => left.has(row);
  const above = before.slice(0, place).filter(isLeft).length;
  return before.slice(place).find(isLeft) ?? now[Math.min(above, now.length - 1)];
}
