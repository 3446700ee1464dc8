import { notifications } from '@mantine/notifications';
import { buildPublicUrl } from '../../core/data/public-url.ts';
import { isOptimisticTestCaseId } from '../../core/data/test-case-patch.ts';
import type { TestCase } from '../../core/data/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from './test-case-code.ts';

type Props = { testCase: TestCase; isReachable: boolean };

export const testCasePath = ({ projectId, id }: TestCase) =>
  `/projects/${encodeURIComponent(projectId)}/testcase/${encodeURIComponent(id)}`;

/** The number that people name a test case by; a click copies the address of its page. */
export function CaseCodeBadge({ testCase, isReachable }: Props) {
  const { t } = useTranslation();
  const code = formatTestCaseCode(testCase.caseNumber);
  if (!code) {
    // Keeps the title where it is when the number arrives.
    const isExpected = isOptimisticTestCaseId(testCase.id);
    return isExpected && <span className="vostrel-testcase-tree__code" data-expected />;
  }

  async function copyAddress(): Promise<void> {
    try {
      await navigator.clipboard.writeText(await buildPublicUrl(testCasePath(testCase)));
      notifications.show({ message: t('testcases.detailUrlCopy.success') });
    } catch {
      notifications.show({ color: 'red', message: t('testcases.detailUrlCopy.error') });
    }
  }

  return (
    <button
      type="button"
      className="vostrel-testcase-tree__code"
      aria-label={t('testcases.detailUrlCopy.aria', { id: code })}
      data-tooltip=""
      tabIndex={isReachable ? 0 : -1}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        void copyAddress();
      }}
    >
      {code}
    </button>
  );
}
