import type { Selection } from './selection.ts';

/** One page of a list, each record as the reply shows it. A page past the end is empty. */
export function paged<T, Shown = T>(
  selection: Selection<T>,
  { page, size }: { page: number; size: number },
  show: (records: T[]) => Shown[] = (records) => records as unknown as Shown[],
) {
  const total = selection.count();
  const totalPages = Math.ceil(total / size);
  return {
    data: show(selection.slice((page - 1) * size, size)),
    total,
    pagination: { page, totalPages, hasNext: page < totalPages },
  };
}
