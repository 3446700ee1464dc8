import type { MilestoneTestcaseRecord, RecordStatus } from '../../core/data/milestones/milestone-records.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { formatTestCaseCode } from '../../testcases/format-test-case-code.ts';

export type RecordTestCase = NonNullable<MilestoneTestcaseRecord['testCase']>;
export type ListedRecord = MilestoneTestcaseRecord & { testCase: RecordTestCase };

export type RecordFilter = { text: string; status: RecordStatus | null };

/** The test cases of one section; the id is null for those without one. */
export type RecordGroup = { id: string | null; title: string | null; records: ListedRecord[] };

/** What the search and the status leave of the records. */
export function findRecords(
  records: readonly MilestoneTestcaseRecord[],
  { text, status }: RecordFilter,
): ListedRecord[] {
  const query = inOneForm(text).trim().toLowerCase();
  return records.filter(
    (record): record is ListedRecord =>
      record.testCase !== undefined &&
      (status === null || record.status === status) &&
      searchedTexts(record.testCase).some((part) => inOneForm(part).toLowerCase().includes(query)),
  );
}

/** The same by sections, in the order in which these first appear. */
export function groupFoundRecords(
  records: readonly MilestoneTestcaseRecord[],
  filter: RecordFilter,
): RecordGroup[] {
  const groups = Map.groupBy(
    findRecords(records, filter),
    ({ testCase }) => testCase.testCaseSection?.id ?? null,
  );
  return [...groups].map(([id, records]) => ({
    id,
    title: records[0]?.testCase.testCaseSection?.title ?? null,
    records,
  }));
}

const searchedTexts = ({ id, caseNumber, title, labels }: RecordTestCase) => [
  id,
  formatTestCaseCode(caseNumber) ?? '',
  title,
  ...labels,
];
