import { useState } from 'react';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';

/** Which records are ticked. Those of other pages don't count, as nobody sees them. */
export function useRecordSelection(records: readonly MilestoneTestcaseRecord[]) {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set());

  /** Selects all of them, or none when all were. */
  function toggle(recordIds: readonly string[]): void {
    setIds((known) => {
      const others = [...known].filter((id) => !recordIds.includes(id));
      return new Set(recordIds.every((id) => known.has(id)) ? others : [...others, ...recordIds]);
    });
  }
  return {
    isSelected: (id: string) => ids.has(id),
    selected: records.filter(({ id }) => ids.has(id)),
    toggle,
    clear: () => setIds(new Set()),
  };
}
