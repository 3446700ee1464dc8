import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';

type Member = Pick<MilestoneTestcaseRecord, 'id' | 'testCaseId'>;

/** What the user wants changed, in the order of the clicks: true puts a test case in, false takes it out. */
export type Picks = ReadonlyMap<string, boolean>;

/**
 * Compares the wishes with the test cases that the runner has now. What somebody else puts in or takes out meanwhile
 * stays that way, and what a save that broke off has done is not done twice.
 */
export function comparePicks(records: readonly Member[], picks: Picks) {
  const present = new Map(records.map((record) => [record.testCaseId, record]));
  const added = [...picks].filter(([id, isIn]) => isIn && !present.has(id)).map(([id]) => id);
  const removed = [...present.values()].filter(({ testCaseId }) => picks.get(testCaseId) === false);
  const kept = [...present.keys()].filter((id) => picks.get(id) !== false);
  return { selectedIds: [...kept, ...added], added, removed };
}

/** A second click takes a wish back, and a later wish comes last. */
export function togglePick(picks: Picks, testCaseId: string, isSelected: boolean): Picks {
  const next = new Map(picks);
  if (!next.delete(testCaseId)) next.set(testCaseId, !isSelected);
  return next;
}
