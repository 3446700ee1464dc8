import { isOptimisticTestCaseId } from '../../core/data/test-cases/test-case-patch.ts';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { copyTestCaseDetailUrl } from '../copy-test-case-detail-url.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';

type Props = { testCase: TestCase; isReachable: boolean };

/** The number that people name a test case by; a click copies the address of its page. */
export function CaseCodeBadge({ testCase, isReachable }: Props) {
  const { t } = useTranslation();
  const code = formatTestCaseCode(testCase.caseNumber);
  if (!code) {
    // Keeps the title where it is when the number arrives.
    const isExpected = isOptimisticTestCaseId(testCase.id);
    return isExpected && <span className="vostrel-testcase-tree__code" data-expected />;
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
        void copyTestCaseDetailUrl(testCase, t);
      }}
    >
      {code}
    </button>
  );
}
