import { Drawer } from '@mantine/core';
import { type CSSProperties, useState } from 'react';
import { useClosingKey } from '../../core/controls/pages/use-closing-key.ts';
import { useTestCase } from '../../core/data/test-cases/test-cases.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { formatTestCaseCode } from '../format-test-case-code.ts';
import { DetailContent, type DetailContentProps } from './detail-content.tsx';
import { DetailPanel } from './detail-panel.tsx';

export type TestCaseDetailDrawerProps = DetailContentProps & {
  /** Without one it is closed. */
  testCaseId: string | null | undefined;
  /** Beside the page's content, or over it. */
  variant?: 'panel' | 'drawer';
  className?: string;
  style?: CSSProperties;
};

/** The details of the test case that is open in a page. */
export function TestCaseDetailDrawer(props: TestCaseDetailDrawerProps) {
  const { variant = 'panel', onClose } = props;
  const { t } = useTranslation();
  const [shownId, setShownId] = useState(props.testCaseId || '');
  if (props.testCaseId && props.testCaseId !== shownId) setShownId(props.testCaseId);
  const { data: testCase } = useTestCase(shownId, props.projectId);
  const isOpen = Boolean(props.testCaseId);
  useClosingKey(isOpen && variant === 'drawer', onClose, 'dialog');
  if (variant === 'panel') return <DetailPanel {...props} isOpen={isOpen} testCaseId={shownId} />;

  const code = formatTestCaseCode(testCase?.caseNumber);
  return (
    <Drawer
      className={props.className}
      opened={isOpen}
      onClose={onClose}
      closeOnEscape={false}
      position="right"
      size="min(680px, 100vw)"
      title={
        <span className="vostrel-testcase-pages__drawer-title">
          {code && <span className="vostrel-testcase-detail-view__code">{code}</span>}
          <span title={testCase?.title}>{testCase?.title ?? t('testcases.metadata.title')}</span>
        </span>
      }
      closeButtonProps={{ 'aria-label': t('common.close') }}
      // A click into it leaves a page's selection of designs as it is.
      data-design-selection-preserve
    >
      <DetailContent {...props} testCaseId={shownId} hideBack />
    </Drawer>
  );
}
