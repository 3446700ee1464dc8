import type { TestCase } from '../core/data/test-cases/test-case-records.ts';
import { formatTestCaseCode } from './format-test-case-code.ts';

/** What a test case is called in a list: its number, if it has one yet, and its title. */
export function nameTestCase({ caseNumber, title }: Pick<TestCase, 'caseNumber' | 'title'>): string {
  const code = formatTestCaseCode(caseNumber);
  return code ? `${code} ${title}` : title;
}
