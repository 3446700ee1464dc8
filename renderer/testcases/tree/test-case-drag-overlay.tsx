/*
 * Draws the card shown under the pointer during a drag, with the test case's code, title and
 * possible destination. DragOverlay takes its position from the surrounding drag context, so this
 * has to be rendered inside one; the portal doesn't cut that link, as React context follows the
 * component tree.
 */
import { DragOverlay } from '@dnd-kit/core';
import { IconFileText } from '@tabler/icons-react';
import { createPortal } from 'react-dom';
import type { TestCase } from '../../core/data/test-case-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';

type Props = {
  testCase: TestCase;
  /** Where it would land; nothing over its own row. */
  destination?: string;
};

/** The card that follows the pointer while a test case is dragged. */
export function TestCaseDragOverlay({ testCase, destination }: Props) {
  const { t } = useTranslation();
  const code = formatTestCaseCode(testCase.caseNumber);
  // Directly in the body, no scrolling or transformed ancestor can clip or shift the card. With no
  // drop animation it disappears as soon as the drag ends.
  return createPortal(
    <DragOverlay dropAnimation={null} style={{ pointerEvents: 'none' }}>
      <div className="vostrel-testcase-tree__card">
        <IconFileText size={16} aria-hidden />
        {code && <span className="vostrel-testcase-tree__code">{code}</span>}
        <span className="vostrel-testcase-tree__case-title">{testCase.title}</span>
        {destination && (
          <span className="vostrel-testcase-tree__hint">
            {t('testcases.dropTarget', { section: destination })}
          </span>
        )}
      </div>
    </DragOverlay>,
    document.body,
  );
}
