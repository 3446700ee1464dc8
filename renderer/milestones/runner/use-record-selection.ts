import { useCallback, useState } from 'react';
import type { ListedRecord } from './found-records.ts';

/** Which of the found records are ticked. Those of other pages or hidden by a search keep their tick, but don't count. */
export function useRecordSelection(found: readonly ListedRecord[]) {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set());

  /** Selects all of them, or none when all were. */
  function toggle(recordIds: readonly string[]): void {
    setIds((known) => {
      const toggled = new Set(recordIds);
      const others = [...known].filter((id) => !toggled.has(id));
      return new Set(recordIds.every((id) => known.has(id)) ? others : [...others, ...toggled]);
    });
  }
  return {
    isSelected: useCallback((id: string) => ids.has(id), [ids]),
    selected: found.filter(({ id }) => ids.has(id)),
    toggle,
    clear: () => setIds(new Set()),
  };
}
