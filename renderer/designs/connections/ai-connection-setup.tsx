/*
 * Collects the model and an optional prompt for a run. The values live in the form that the caller
 * passes in, so they outlast this step; the list of models is loaded here and supplies a default.
 * Submitting validates the form and then calls onContinue, provided that the list has loaded, a
 * model is set and there are at least two designs.
 */
import { Badge, Button, Skeleton, Textarea } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { Controller, type UseFormReturn } from 'react-hook-form';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { useAiDesignConnectionModels } from '../../core/data/designs/ai-design-connections.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AiModelCombobox } from './ai-model-combobox.tsx';

type AiConnectionForm = { model: string; prompt: string };

type Props = {
  projectId: string;
  /**
   * Owned by the caller, which reads the values again after this step has gone from the screen.
   */
  form: UseFormReturn<AiConnectionForm, unknown, AiConnectionForm>;
  designCount: number;
  existingCount: number;
  onCancel: () => void;
  onContinue: () => void;
};

export function AiConnectionSetup({
  projectId,
  form,
  designCount,
  existingCount,
  onCancel,
  onContinue,
}: Props) {
  const { t } = useTranslation();
  const { data, isPending, isError, isFetching, refetch } = useAiDesignConnectionModels(projectId, true);
  const { control, register, formState, watch, getValues, setValue } = form;
  const defaultModel = data?.defaultModel;
  // Runs again when the default arrives with the list. It fills the field only while that is
  // empty, so a model that was chosen earlier survives a return to this step.
  useEffect(() => {
    if (defaultModel && !getValues('model')) setValue('model', defaultModel);
  }, [defaultModel, getValues, setValue]);
  const card = useRef<HTMLFormElement>(null);
  const retry = () => {
    // The pressed button disappears with the failure; from the form the next Tab leads to the models.
    card.current?.focus();
    void refetch();
  };
  // A model kept from before is not enough: while the list is loading or has failed, the step
  // stays closed. With a model set and the list loaded, 1 design gives false and 2 give true. The
  // watch call renders the form again when the model changes, also when the effect above sets it.
  const canContinue = watch('model') !== '' && designCount >= 2 && !isPending && !isError;
  return (
    <form
      ref={card}
      tabIndex={-1}
      className="vostrel-ai-connection__card"
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Asks the same condition as the button, so that a submit that comes about in another way
        // cannot go on either. The handler calls onContinue only if validation passes; otherwise
        // the errors appear at their fields.
        if (canContinue) void form.handleSubmit(onContinue)();
      }}
    >
      <div className="vostrel-ai-connection__badges">
        <Badge variant="default">{t('designs.aiConnection.designCount', { count: designCount })}</Badge>
        <Badge variant="default">{t('designs.aiConnection.existingCount', { count: existingCount })}</Badge>
      </div>
      {isPending ? (
        <Skeleton height={78} />
      ) : (
        <Controller
          control={control}
          name="model"
          render={({ field: { ref, ...field }, fieldState }) => (
            <AiModelCombobox
              {...field}
              inputRef={ref}
              models={data?.models ?? []}
              label={t('designs.aiConnection.model')}
              description={t('designs.aiConnection.modelHelp')}
              placeholder={t('designs.aiConnection.modelPlaceholder')}
              searchPlaceholder={t('designs.aiConnection.modelSearchPlaceholder')}
              nothingFoundMessage={t('designs.aiConnection.noModels')}
              disabled={isError}
              error={fieldState.error && t('designs.aiConnection.modelRequired')}
            />
          )}
        />
      )}
      {isError && (
        <FailureAlert action={t('common.retry')} onAction={retry} isBusy={isFetching}>
          {t('designs.aiConnection.modelsLoadError')}
        </FailureAlert>
      )}
      <Textarea
        {...register('prompt')}
        label={t('designs.aiConnection.prompt')}
        description={t('designs.aiConnection.promptHelp')}
        placeholder={t('designs.aiConnection.promptPlaceholder')}
        autosize
        minRows={3}
        maxRows={7}
        maxLength={2000}
        error={formState.errors.prompt && t('designs.aiConnection.promptTooLong')}
      />
      <div className="vostrel-ai-connection__actions">
        <Button variant="default" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <SubmitButton disabled={!canContinue}>{t('designs.aiConnection.step.goToConfirm')}</SubmitButton>
      </div>
    </form>
  );
}
