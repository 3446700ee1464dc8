import { Alert } from '@mantine/core';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import type { WebRunReviewView } from '../../../core/data/web-runs/web-review-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useRunFocus } from '../../runs/followed/use-run-focus.ts';
import { DecisionForm } from './decision-form.tsx';
import { ResultApplication } from './result-application.tsx';
import type { useDecisionForm } from './use-decision-form.ts';
import { useReviewCommands } from './use-review-commands.ts';

type Props = {
  projectId: string;
  runId: string;
  view: WebRunReviewView;
  decision: ReturnType<typeof useDecisionForm>;
  /** Counts the refreshes that the user asked for. */
  refreshes: number;
  isRefreshing: boolean;
  refresh: () => Promise<unknown>;
};

/** The forms for a person's decision about a run. They begin anew whenever the review has changed. */
export function WebRunReviewActions({ projectId, runId, view, decision, ...props }: Props) {
  const { refreshes, isRefreshing, refresh } = props;
  const { t } = useTranslation();
  const subject = [view.reviewVersion, view.reportHash, view.previewHash, refreshes].join(':');
  const commands = useReviewCommands({ projectId, runId, subject, refresh, onReviewed: decision.beginWith });
  const { uncertain } = commands;
  const actions = useRunFocus(subject, false);
  return (
    <section
      ref={actions}
      tabIndex={-1}
      aria-label={t('webReview.title')}
      className="vostrel-web-run-review__part"
    >
      {commands.isConflict && (
        <Alert color="yellow" role="alert">
          {t('webReview.conflict')}
        </Alert>
      )}
      {uncertain && (
        <FailureAlert
          color="yellow"
          action={t('webReview.retry')}
          isBusy={isRefreshing}
          onAction={() => void commands.send(uncertain)}
        >
          {t('webReview.uncertain')}
        </FailureAlert>
      )}
      {view.canReview && <DecisionForm view={view} form={decision.form} commands={commands} />}
      <ResultApplication key={`${subject}:${commands.completions}`} view={view} commands={commands} />
    </section>
  );
}
