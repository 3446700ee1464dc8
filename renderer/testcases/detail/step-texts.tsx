/*
 * Shows a step's details and expected result as rich text under translated labels. A text that
 * holds nothing is dropped together with its label, so one filled text stands alone.
 */
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { TestCaseStep } from '../../core/data/test-cases/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RichTextView } from '../../core/rich-text/rich-text-view.tsx';
import './test-case-detail.css';

/** What some editors store for no text. */
const emptyText = '<p></p>';

type Props = Pick<TestCaseStep, 'descriptionHTML' | 'expectedResultHTML'>;

/** What to do in a step and what should come of it, side by side. */
export function StepTexts({ descriptionHTML, expectedResultHTML }: Props) {
  // Null and the empty string both count as missing here; with neither text there is no wrapping
  // element.
  if (!descriptionHTML && !expectedResultHTML) return null;
  return (
    <div className="vostrel-testcase-steps__texts">
      <StepText label="testcases.steps.details" html={descriptionHTML} />
      <StepText label="testcases.steps.expectedResult" html={expectedResultHTML} />
    </div>
  );
}

function StepText({ label, html }: { label: MessageKey; html: string | null }) {
  const { t } = useTranslation();
  // The comparison is exact: "<p></p>" hides the label and the text, while a paragraph with
  // anything in it, even a space, is shown.
  if (!html || html === emptyText) return null;
  return (
    <div>
      <div className="vostrel-testcase-detail-view__label">{t(label)}</div>
      <RichTextView html={html} />
    </div>
  );
}
