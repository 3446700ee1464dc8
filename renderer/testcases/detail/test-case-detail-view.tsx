/*
 * Lays out one test case from top to bottom: header and actions, notice, facts, preconditions,
 * steps, and the connected milestones and designs. The test case comes in complete through the
 * props, and the sections receive it or a part of it. Two switches shape the result: hideBack
 * replaces the header with a bare row of actions and moves the title into the first section, and
 * readOnly takes away the actions and the connected lists.
 */
import { Text, Title } from '@mantine/core';
import type { ReactNode } from 'react';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RichTextView } from '../../core/rich-text/rich-text-view.tsx';
import { AutomationCodeViewerModal } from '../automation-code/automation-code-viewer-modal.tsx';
import { CaseCodeButton, CopyUrlButton } from './case-code-button.tsx';
import { ConnectedDesignsList, type ShownTestCase } from './connected-designs-list.tsx';
import { ConnectedMilestonesList } from './connected-milestones-list.tsx';
import { DetailActions, type DetailActionsProps } from './detail-actions.tsx';
import './test-case-detail.css';
import { TestCaseFacts } from './test-case-facts.tsx';
import { TestCaseStepsList } from './test-case-steps-list.tsx';

/**
 * Includes the props of DetailActions, so a parent hands its run, edit and delete callbacks to
 * this view, which passes them on unchanged.
 */
type Props = DetailActionsProps & {
  testCase: ShownTestCase;
  /** Stands under the header. */
  notice?: ReactNode;
  /** Receives an in-app path. */
  onNavigate: (path: string) => void;
  /**
   * Required even with hideBack, though it is used by the header alone.
   */
  onBack: () => void;
  /** For a frame that has a title and a way back of its own. */
  hideBack?: boolean;
  /** Offers to look at the automation code. */
  showCode?: boolean;
  /** Shows a record of the past: nothing can be done with it, and nothing is read for it unasked. */
  readOnly?: boolean;
};

/**
 * Base of the class names below; step-texts.tsx, test-case-facts.tsx and other neighbours write
 * the same prefix out in full, so a rename has to reach them too.
 */
const block = 'vostrel-testcase-detail-view';

export function TestCaseDetailView(props: Props) {
  const { testCase, notice, onNavigate, onBack } = props;
  const { hideBack = false, showCode = false, readOnly = false } = props;
  const { t } = useTranslation();
  const { id, projectId } = testCase;
  // Built once, then placed either in the header or in the bare row. With readOnly the
  // DetailActions are dropped even if callbacks were passed, while the code viewer may stay and is
  // told about the mode.
  const actions = (
    <>
      {showCode && <AutomationCodeViewerModal projectId={projectId} testCaseId={id} readOnly={readOnly} />}
      {!readOnly && <DetailActions {...props} />}
    </>
  );
  return (
    <article className={block}>
      {hideBack ? (
        <div className={`${block}__actions`}>{actions}</div>
      ) : (
        <DetailHeader
          prefix={testCase.caseNumber !== null && <CaseCodeButton testCase={testCase} />}
          title={testCase.title}
          badges={<CopyUrlButton testCase={testCase} />}
          actions={actions}
          onBack={onBack}
        />
      )}
      {notice}
      <section className={`${block}__section`}>
        {hideBack && (
          <div className={`${block}__title`}>
            <CaseCodeButton testCase={testCase} />
            <Title order={2} size="h3">
              {testCase.title}
            </Title>
            <CopyUrlButton testCase={testCase} />
          </div>
        )}
        <Title order={3} size="h5">
          {t('testcases.metadata.title')}
        </Title>
        <Description text={testCase.description} mayBeFormatted={readOnly} />
        <TestCaseFacts testCase={testCase} />
      </section>
      <section className={`${block}__section`}>
        <Title order={3} size="h5">
          {t('testcases.metadata.preconditions')}
        </Title>
        <Text size="sm" c={testCase.preconditions ? undefined : 'dimmed'} className={`${block}__text`}>
          {testCase.preconditions || '-'}
        </Text>
      </section>
      <TestCaseStepsList steps={testCase.steps} />
      {!readOnly && (
        <>
          <ConnectedMilestonesList testCase={testCase} onNavigate={onNavigate} />
          <ConnectedDesignsList testCase={testCase} onNavigate={onNavigate} />
        </>
      )}
    </article>
  );
}

function Description({ text, mayBeFormatted }: { text: string | null; mayBeFormatted: boolean }) {
  // Null and an empty description leave no element behind, unlike the preconditions, which show a
  // dash.
  if (!text) return null;
  // Looks for "<" directly followed by a letter and a ">" somewhere after it; the s flag lets the
  // two stand on different lines. "<p>Pay</p>" is therefore drawn as rich text, but "3 < 5" stays
  // plain. Outside readOnly the test is skipped, and tags would appear as typed characters.
  if (mayBeFormatted && /<[a-z].*>/is.test(text)) return <RichTextView html={text} />;
  return (
    <Text size="sm" className={`${block}__text`}>
      {text}
    </Text>
  );
}
