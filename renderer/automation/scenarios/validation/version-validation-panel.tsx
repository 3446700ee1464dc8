import { Alert, Loader, Text, Title } from '@mantine/core';
import { useId, useState } from 'react';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import { useVersionValidation } from '../../../core/data/scenario-authoring/use-version-validation.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { AttemptReview } from './attempt-review.tsx';
import { ScenarioExecutionHistory } from './scenario-execution-history.tsx';
import './scenario-validation.css';
import { ValidationInheritanceConfirm } from './validation-inheritance-confirm.tsx';

type Props = { projectId: string; versionId: string };

/** Selects the version for repeated runs, which takes a review of one of its runs. */
export function VersionValidationPanel({ enabled, ...props }: Props & { enabled: boolean }) {
  return enabled && <VersionValidation {...props} />;
}

function VersionValidation({ projectId, versionId }: Props) {
  const { t, language } = useTranslation();
  const titleId = useId();
  const [attemptId, setAttemptId] = useState('');
  const [result, setResult] = useState<'saved' | 'replayed'>();
  const validation = useVersionValidation({ projectId, versionId, attemptId, enabled: true });
  const { state, select } = validation;
  const { isReloading, reload } = useReload(state.refetch);
  const { history, repeatEligibility: eligibility } = state.data ?? {};
  const isSound = !state.error && Boolean(history?.sourceCurrent && history.definitionValid);

  function review(id: string): void {
    select.reset();
    setResult(undefined);
    setAttemptId(id);
  }
  /** A repeated request for an earlier selection doesn't replace a newer one. */
  function end(isSelected: boolean): void {
    setResult(isSelected ? 'saved' : 'replayed');
    setAttemptId('');
  }

  return (
    <section className="vostrel-desktop-version-validation" aria-labelledby={titleId}>
      <Title order={3} size="h5" id={titleId}>
        {t('scenarioValidation.title')}
      </Title>
      <Text size="sm" c="dimmed">
        {t('scenarioValidation.notice')}
      </Text>
      {state.isLoading && <Loader size="sm" aria-label={t('scenarioValidation.loading')} />}
      {state.error && (
        <FailureAlert
          color="orange"
          action={t('scenarioGeneration.execution.refresh')}
          onAction={reload}
          isBusy={isReloading}
        >
          {describeApiError(state.error, language).message}
        </FailureAlert>
      )}
      {eligibility && (
        <Text size="sm" fw={600}>
          {t(eligibility.canRepeat ? 'scenarioValidation.selected' : 'scenarioValidation.notSelected')}
        </Text>
      )}
      {eligibility?.reviewId &&
        eligibility.reason === 'OTHER_VERSION_SELECTED' &&
        isSound &&
        !attemptId &&
        !select.isPending && (
          <ValidationInheritanceConfirm
            key={JSON.stringify([eligibility.reviewId, eligibility.selectionRevision])}
            projectId={projectId}
            versionId={versionId}
            sourceReviewId={eligibility.reviewId}
            selectionRevision={eligibility.selectionRevision}
            onOpen={() => setResult(undefined)}
            onSelected={end}
          />
        )}
      {history && (
        <ScenarioExecutionHistory
          history={history}
          refresh={reload}
          refreshing={isReloading}
          onReview={review}
          reviewDisabled={select.isPending || eligibility?.canRepeat}
        />
      )}
      {attemptId && (
        <AttemptReview
          key={attemptId}
          validation={validation}
          projectId={projectId}
          versionId={versionId}
          attemptId={attemptId}
          isSound={isSound}
          onClose={() => setAttemptId('')}
          onSelected={end}
        />
      )}
      {result && (
        <Alert color="green" role="alert">
          {t(`scenarioValidation.${result}`)}
        </Alert>
      )}
    </section>
  );
}
