import { Alert, Button, Group, Loader, Text } from '@mantine/core';
import { type FormEvent, useId } from 'react';
import type { VersionValidation } from '../../../core/data/scenario-authoring/use-version-validation.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ConfirmationCheckbox } from './confirmation-checkbox.tsx';
import { useConfirmation } from './use-confirmation.ts';

type Props = {
  validation: VersionValidation;
  projectId: string;
  versionId: string;
  attemptId: string;
  /** Neither the test case nor the version has changed since the run. */
  isSound: boolean;
  onClose: () => void;
  /** Called with false when the service has only repeated an earlier selection. */
  onSelected: (isSelected: boolean) => void;
};

/** Shows the evidence from a run of a version, and lets the user confirm the version for repeated runs. */
export function AttemptReview({ validation, projectId, versionId, attemptId, isSound, ...props }: Props) {
  const { t, language } = useTranslation();
  const formId = `version-validation-${useId()}`;
  const { state, proof, select } = validation;
  const { data } = proof;
  const confirmation = useConfirmation(data?.reviewHash);
  const isUsable =
    isSound &&
    !proof.error &&
    data?.scenarioVersionId === versionId &&
    data.attemptId === attemptId &&
    data.selectionRevision === state.data?.repeatEligibility.selectionRevision;
  const canSave = isUsable && !proof.isFetching && !select.isPending;

  function save(event: FormEvent): void {
    event.preventDefault();
    if (!data || !canSave || !confirmation.demand()) return;
    confirmation.withdraw();
    select.mutate(
      {
        projectId,
        scenarioVersionId: versionId,
        attemptId,
        expectedSelectionRevision: data.selectionRevision,
        reviewHash: data.reviewHash,
        confirmedIntent: true,
      },
      { onSuccess: ({ selected }) => props.onSelected(selected) },
    );
  }
  function readAgain(): void {
    confirmation.withdraw();
    void proof.refetch();
    void state.refetch();
  }

  const error = proof.error ?? select.error;
  return (
    <form id={formId} noValidate onSubmit={save} className="vostrel-desktop-version-validation__review">
      {proof.isLoading && <Loader size="sm" aria-label={t('scenarioValidation.loading')} />}
      {data && (
        <>
          <Text size="sm">
            {t('scenarioValidation.summary', {
              version: data.versionNumber,
              verdict: t(`scenarioGeneration.execution.${data.attemptVerdict}`),
              assertions: data.assertionCount,
            })}
          </Text>
          {data.blockedCount > 0 && (
            <Alert color="orange">{t('scenarioValidation.blocked', { count: data.blockedCount })}</Alert>
          )}
          {!isUsable && <Alert color="orange">{t('scenarioValidation.stale')}</Alert>}
          <ConfirmationCheckbox
            confirmation={confirmation}
            label="scenarioValidation.confirm"
            demand="scenarioValidation.required"
            disabled={!canSave}
          />
        </>
      )}
      {error && (
        <Alert color="orange" role="alert">
          {describeApiError(error, language).message}
        </Alert>
      )}
      <Group gap="xs">
        <Button type="submit" loading={select.isPending} disabled={!canSave}>
          {t('scenarioValidation.save')}
        </Button>
        <Button variant="default" loading={proof.isFetching} disabled={select.isPending} onClick={readAgain}>
          {t('scenarioValidation.refreshProof')}
        </Button>
        <Button variant="default" disabled={select.isPending} onClick={props.onClose}>
          {t('scenarioValidation.close')}
        </Button>
      </Group>
    </form>
  );
}
