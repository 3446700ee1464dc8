/*
 * Counts test records by status and adds to each milestone how many it has and how many are
 * resolved, which means SUCCESS or FAIL.
 */
import type { Selection } from '../../core/selection.ts';
import type { Milestone, TestRecord } from '../../records/executions.ts';
import type { Records } from '../../records/records.ts';

export function shownMilestones(db: Records, milestones: Milestone[]) {
  return milestones.map((milestone) => {
    const { SUCCESS, FAIL, PENDING } = statusCounts(db.testRecords.where({ milestoneId: milestone.id }));
    return {
      ...milestone,
      testCaseRecordCount: SUCCESS + FAIL + PENDING,
      testCaseResolvedCount: SUCCESS + FAIL,
    };
  });
}

export function statusCounts(records: Selection<TestRecord>) {
  // The defaults give 0 for a status that the tally doesn't contain.
  const { SUCCESS = 0, FAIL = 0, PENDING = 0 } = records.tally('status');
  return { SUCCESS, FAIL, PENDING };
}
