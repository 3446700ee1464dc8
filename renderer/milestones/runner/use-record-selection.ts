import { useState } from 'react';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';

/** Which records are ticked. Those of other pages don't count, as nobody sees them. */
export function useRecordSelection(records: readonly MilestoneTestcaseRecord[]) {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set());
  return {
    isSelected: (id: string) => ids.has(id),
    selected: records.filter(({ id }) => ids.has(id)),
    toggle(id: string): void {
      setIds((known) => known.symmetricDifference(new Set([id])));
    },
    /** Selects all of a group, or none when all were. */
    toggleAll(group: readonly MilestoneTestcaseRecord[]): void {
      const own = new Set(group.map(({ id }) => id));
      setIds((known) => (own.isSubsetOf(known) ? known.difference(own) : known.union(own)));
    },
    clear(): void {
      setIds(new Set());
    },
  };
}
