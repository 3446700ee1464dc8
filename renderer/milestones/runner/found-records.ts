import type { MilestoneTestcaseRecord, RecordStatus } from '../../core/data/milestones/milestone-records.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { formatTestCaseCode } from '../../testcases/format-test-case-code.ts';

export type RecordTestCase = NonNullable<MilestoneTestcaseRecord['testCase']>;
export type ListedRecord = MilestoneTestcaseRecord & { testCase: RecordTestCase };

export type RecordFilter = { text: string; status: RecordStatus | null };

export const isFiltering = ({ text, status }: RecordFilter) => text.trim() !== '' || status !== null;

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
      searchedText(record.testCase).includes(query),
  );
}

/** The same by sections, in the order in which these first appear. */
export function groupRecords(records: readonly ListedRecord[]): RecordGroup[] {
  const groups = Map.groupBy(records, ({ testCase }) => testCase.testCaseSection?.id ?? null);
  return [...groups].map(([id, records]) => ({
    id,
    title: records[0]?.testCase.testCaseSection?.title ?? null,
    records,
  }));
}

const searchedTexts = new WeakMap<RecordTestCase, string>();

/** All that a search looks at, kept for the next letter; no field of a search holds the line breaks between. */
function searchedText(testCase: RecordTestCase): string {
  const known = searchedTexts.get(testCase);
  if (known !== undefined) return known;
  const { id, caseNumber, title, labels } = testCase;
  const parts = [id, formatTestCaseCode(caseNumber) ?? '', title, ...labels];
  const text = inOneForm(parts.join('\n')).toLowerCase();
  searchedTexts.set(testCase, text);
  return text;
}
