import { notifications } from '@mantine/notifications';
import { writeToClipboard } from '../core/controls/write-to-clipboard.ts';
import { buildPublicUrl } from '../core/data/public-url.ts';
import type { TestCase } from '../core/data/test-cases/test-case-records.ts';
import type { Translate } from '../core/language/use-translation.ts';
import { testCasePath } from './test-case-paths.ts';

/** Puts the address of the test case's page, as others can open it, into the clipboard and says so. */
export async function copyTestCaseDetailUrl(
  testCase: Pick<TestCase, 'id' | 'projectId'> & { path?: string },
  t: Translate,
): Promise<void> {
  try {
    await writeToClipboard(
      await buildPublicUrl(testCase.path ?? testCasePath(testCase.projectId, testCase.id)),
    );
    notifications.show({ color: 'teal', message: t('testcases.detailUrlCopy.success') });
  } catch {
    notifications.show({ color: 'red', message: t('testcases.detailUrlCopy.error') });
  }
}
