import { Button, Text } from '@mantine/core';
import {
  isEnded,
  type RecordedAttempt,
  type RecordedRun,
} from '../../../core/data/scenario-authoring/scenario-run-history.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { outcomeKey } from '../../words/code-words.ts';
import { isReviewableAttempt } from './is-reviewable-attempt.ts';

export type ReviewProps = {
  /** Opens the review of an attempt; absent where runs are only shown. */
  onReview?: (attemptId: string) => void;
  reviewDisabled?: boolean;
};

const block = 'vostrel-desktop-generation-history';
export function RecordedRunView({ run, ...review }: ReviewProps & { run: RecordedRun }) {
  const { t, language } = useTranslation();
  const kind = run.trialStepId ? 'stepTrial' : 'fullRun';
  const purpose = run.purpose === 'VALIDATION' ? 'validation' : 'regression';
  return (
    <li className={`${block}__run`}>
      <Text size="sm" fw={600} title={run.id}>
        {t(`scenarioGeneration.execution.${kind}`)} · {formatMoment(language, run.createdAt)}
      </Text>
      <Text size="sm">
        {t(`scenarioValidation.${purpose}`)} · {t(outcomeKey(run.status))} ·{' '}
        {t(outcomeKey(run.overallVerdict))}
      </Text>
      {!run.definitionMatches && (
        <Text size="sm" c="orange">
          {t('scenarioGeneration.execution.definitionMismatch')}
        </Text>
      )}
      {run.attempts.map((attempt) => (
        <AttemptView key={attempt.id} run={run} attempt={attempt} {...review} />
      ))}
      {run.attemptsHaveMore && (
        <Text size="xs" c="dimmed">
          {t('scenarioGeneration.execution.attemptLimit')}
        </Text>
      )}
    </li>
  );
}

type AttemptProps = ReviewProps & { run: RecordedRun; attempt: RecordedAttempt };

function AttemptView({ run, attempt, onReview, reviewDisabled }: AttemptProps) {
  const { t, language } = useTranslation();
  const { attemptNumber, status, verdict, deviceId, completedAt } = attempt;
  const name = t('scenarioGeneration.execution.attempt', {
    number: attemptNumber,
    status: t(outcomeKey(status)),
    verdict: t(outcomeKey(verdict)),
  });
  const details = [
    deviceId && t('scenarioGeneration.execution.device', { id: deviceId.slice(0, 12) }),
    completedAt && formatMoment(language, completedAt),
  ].filter(Boolean);
  return (
    <div className={`${block}__attempt`}>
      <Text size="sm">{name}</Text>
      {details.length > 0 && (
        <Text size="xs" c="dimmed">
          {details.join(' · ')}
        </Text>
      )}
      {isEnded(attempt) && !attempt.sessionCleanupConfirmed && (
        <Text size="xs">{t('scenarioGeneration.execution.cleanupPending')}</Text>
      )}
      {onReview && isReviewableAttempt(run, attempt) && (
        <Button
          variant="default"
          size="xs"
          mt={4}
          aria-label={`${t('scenarioValidation.review')}: ${name}`}
          disabled={reviewDisabled}
          onClick={() => onReview(attempt.id)}
        >
          {t('scenarioValidation.review')}
        </Button>
      )}
    </div>
  );
}
