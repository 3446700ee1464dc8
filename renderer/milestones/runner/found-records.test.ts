import { expect, test } from 'vitest';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import { findRecords, groupRecords, type RecordFilter } from './found-records.ts';

const record = (caseNumber: number | null, title: string, section: string | null, labels: string[] = []) =>
  ({
    id: title,
    status: title === 'Pay' ? 'FAIL' : 'PENDING',
    testCase: {
      id: `testcase_${title}`,
      title,
      caseNumber,
      labels,
      testCaseSection: section && { id: section, title: `Section ${section}` },
    },
  }) as MilestoneTestcaseRecord;

const records = [
  record(7, 'Pay', 'b', ['Payment']),
  record(12, 'Board', null),
  record(null, 'Refund', 'b'),
  { id: 'deleted test case', status: 'PENDING' } as MilestoneTestcaseRecord,
];

test.each<[Partial<RecordFilter>, object]>([
  [{}, { b: ['Pay', 'Refund'], null: ['Board'] }],
  [{ text: ' tc000012 ' }, { null: ['Board'] }],
  [{ text: 'PAYM' }, { b: ['Pay'] }],
  [{ text: 'testcase_r' }, { b: ['Refund'] }],
  [{ status: 'FAIL' }, { b: ['Pay'] }],
  [{ text: 'board', status: 'FAIL' }, {}],
])('%o finds by code, label, id and status, in sections', (filter, found) => {
  const groups = groupRecords(findRecords(records, { text: '', status: null, ...filter }));
  expect(Object.fromEntries(groups.map(({ id, records }) => [id, records.map(({ id }) => id)]))).toEqual(
    found,
  );
});
