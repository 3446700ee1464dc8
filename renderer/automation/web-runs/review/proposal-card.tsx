/*
 * Shows one proposal beside the test record's current status and the run steps that led to it. The
 * card holds no selection of its own: the checkbox reports to the caller, and the status after
 * applying follows from isSelected. The evidence toggle appears only if the report has steps for
 * this test case step.
 */
import { Card, Checkbox, Text } from '@mantine/core';
import { htmlToTextLines } from '../../../core/data/html-to-text-lines.ts';
import { STATUS_MESSAGE_KEYS } from '../../../core/data/test-records/record-status.ts';
import type { WebReviewProposal, WebRunReviewView } from '../../../core/data/web-runs/web-review-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';
import { RichTextView } from '../../../core/rich-text/rich-text-view.tsx';
import { WebRunStepEvidenceToggle } from '../evidence/web-run-step-evidence-toggle.tsx';
import { isUnmetExpectation, StepError } from '../step-error.tsx';
import { WebVerdictBadge } from '../web-verdict-badge.tsx';
import { currentStatus } from './apply-preview.ts';

type Props = {
  view: WebRunReviewView;
  proposal: WebReviewProposal;
  /** Its place in the test case. */
  number: number;
  isSelected: boolean;
  disabled: boolean;
  onSelect: (isSelected: boolean) => void;
};

/** What a run found at one step of the test case, and what applying it would change. */
export function ProposalCard({ view, proposal, number, isSelected, disabled, onSelect }: Props) {
  const { t } = useTranslation();
  const { sourceStepId, title, expectedResultHTML, status } = proposal;
  // Flattened to one line, because it is inserted into the message about an unmet expectation. If
  // it is empty, the plain step error is shown instead.
  const expectation = htmlToTextLines(expectedResultHTML ?? '').join(' ');
  const name = title || t('webReview.step', { number });
  const { run, report, reportHash } = view;
  // READY if there is no record or no step in it matches.
  const before = currentStatus(view, proposal);
  // With READY before and FAILED proposed, the card reads READY → READY while unselected and READY
  // → FAILED once selected. A null status changes nothing.
  const after = (isSelected && status) || before;
  // Several run steps may belong to one step of the test case. Without a report the list is empty,
  // and the card says there is no evidence.
  const steps = report?.steps.filter((step) => step.sourceStepId === sourceStepId) ?? [];
  // A proposal without a status can't be selected, and its observation reads as not evaluated. The
  // lang attribute is set only for a title from the test case, since the numbered fallback is
  // already in the interface language. The evidence revision joins run version and report hash, so
  // a change in either gives a new one.
  return (
    <Card component="li" withBorder padding="sm" className="vostrel-web-run-review__proposal">
      <Checkbox
        label={name}
        lang={title ? writtenLanguage(title) : undefined}
        checked={isSelected}
        disabled={disabled || !view.canApply || !status}
        onChange={({ currentTarget }) => onSelect(currentTarget.checked)}
      />
      {expectedResultHTML && (
        <div>
          <Text size="xs" c="dimmed">
            {t('webReview.expectation')}
          </Text>
          <RichTextView html={expectedResultHTML} />
        </div>
      )}
      <Text size="sm">
        {t('webReview.before')}: {t(STATUS_MESSAGE_KEYS[before])} → {t('webReview.after')}:{' '}
        {t(STATUS_MESSAGE_KEYS[after])}
      </Text>
      <Text size="sm">
        {t('webReview.observed')}: {t(`webExecution.verdict.${status ?? 'NOT_EVALUATED'}`)}
      </Text>
      {steps.map((step) => (
        <div key={step.id} className="vostrel-web-run-review__line">
          <Text size="sm">
            #{step.sequence} {t(`webReview.action.${step.action}`)}
          </Text>
          <WebVerdictBadge verdict={step.verdict} />
          <Text size="sm" component="div">
            {expectation && isUnmetExpectation(step.errorCode) ? (
              t('webReview.unmet', { expectation })
            ) : (
              <StepError code={step.errorCode} />
            )}
          </Text>
        </div>
      ))}
      {steps.length > 0 ? (
        <WebRunStepEvidenceToggle
          projectId={run.projectId}
          runId={run.id}
          sourceStepId={sourceStepId}
          stepName={name}
          captureEvidence={report?.schemaVersion === 2 ? report.captureEvidence : null}
          revision={[run.version, reportHash ?? ''].join(':')}
        />
      ) : (
        <Text size="sm" c="dimmed">
          {t('webExecution.noEvidence')}
        </Text>
      )}
    </Card>
  );
}
