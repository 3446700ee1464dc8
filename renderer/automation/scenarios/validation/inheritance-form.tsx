import { Alert, Button, Group, Loader, Text } from '@mantine/core';
import { type FormEvent, useId } from 'react';
import { useValidationInheritance } from '../../../core/data/scenario-authoring/use-validation-inheritance.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { ConfirmationCheckbox } from './confirmation-checkbox.tsx';
import { useConfirmation } from './use-confirmation.ts';

export type InheritanceFormProps = {
  projectId: string;
  versionId: string;
  /** The review that chose another version of the scenario. */
  sourceReviewId: string;
  selectionRevision: number;
  onClose: () => void;
  /** Called with false when the service has only repeated an earlier selection. */
  onSelected: (isSelected: boolean) => void;
};

/** Shows the proof that two versions run the same, and lets the user confirm it. */
export function InheritanceForm({ projectId, versionId, sourceReviewId, ...props }: InheritanceFormProps) {
  const { t, language } = useTranslation();
  const formId = `inheritance-${useId()}`;
  const { proof, select, refresh } = useValidationInheritance({
    projectId,
    versionId,
    sourceReviewId,
  });
  const { data } = proof;
  const confirmation = useConfirmation(data?.reviewHash);
  /** The service has chosen another version than the one on screen. */
  const isMismatch = select.data !== undefined && select.data.scenarioVersionId !== versionId;
  const error = proof.error ?? select.error;
  const isUsable =
    !error &&
    !isMismatch &&
    data?.scenarioVersionId === versionId &&
    data.sourceReviewId === sourceReviewId &&
    data.selectionRevision === props.selectionRevision;
  const canSave = isUsable && !proof.isFetching && !select.isPending;

  function save(event: FormEvent): void {
    event.preventDefault();
    if (!data || !canSave || !confirmation.demand()) return;
    confirmation.withdraw();
    select.mutate(
      {
        projectId,
        scenarioVersionId: versionId,
        sourceReviewId,
        reviewHash: data.reviewHash,
        expectedSelectionRevision: data.selectionRevision,
        confirmedIntent: true,
      },
      {
        onSuccess: ({ scenarioVersionId, selected }) => {
          if (scenarioVersionId === versionId) props.onSelected(selected);
        },
      },
    );
  }
  function readAgain(): void {
    confirmation.withdraw();
    select.reset();
    void proof.refetch();
    refresh();
  }

  return (
    <form id={formId} noValidate onSubmit={save} className="vostrel-desktop-validation-inheritance__form">
      {proof.isFetching && <Loader size="sm" aria-label={t('scenarioValidation.loading')} />}
      {error && (
        <Alert color="orange" role="alert">
          {describeApiError(error, language).message}
        </Alert>
      )}
      {data && (
        <>
          <Text size="sm">
            {t('scenarioInheritance.summary', {
              source: data.sourceVersionNumber,
              target: data.versionNumber,
              verdict: t(`scenarioGeneration.execution.${data.attemptVerdict}`),
            })}
          </Text>
          {!isUsable && !error && <Alert color="orange">{t('scenarioValidation.stale')}</Alert>}
          <ConfirmationCheckbox
            confirmation={confirmation}
            label="scenarioInheritance.confirm"
            demand="scenarioInheritance.required"
            disabled={!canSave}
          />
        </>
      )}
      <Group gap="xs">
        <Button type="submit" loading={select.isPending} disabled={!canSave}>
          {t('scenarioInheritance.save')}
        </Button>
        {!isUsable && !proof.isLoading && (
          <Button variant="default" disabled={select.isPending} onClick={readAgain}>
            {t('scenarioValidation.refreshProof')}
          </Button>
        )}
        <Button variant="default" disabled={select.isPending} onClick={props.onClose}>
          {t('scenarioValidation.close')}
        </Button>
      </Group>
    </form>
  );
}
