/*
 * Renders the form for a generation: model, mode, step limit, designs, request text and, in a
 * second card, the rules. The form object comes from the parent, and the controls write into it
 * with setValue or register. What the designs and rules amount to is read from the context the
 * parent has derived from the same form, so a change travels through the form and returns as a new
 * context. Submitting only calls the parent, which takes care of validation and the run.
 */
import { Alert, Paper, Radio, Select, Text, Textarea, Title } from '@mantine/core';
import type { ReactNode } from 'react';
import { type UseFormReturn, useFormState, useWatch } from 'react-hook-form';
import { type AiGenerationForm, MAX_STEPS_OPTIONS } from '../../core/data/ai-cases/ai-forms.ts';
import type { useAiTestCaseProfiles } from '../../core/data/ai-cases/ai-profiles.ts';
import type { RuleGroup } from '../../core/data/designs/rule-records.ts';
import { ignoreEnterInFields } from '../../core/forms/ignore-enter-in-fields.ts';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ContextCard } from './context-card.tsx';
import { generationFieldClasses, generationPart, generationSelectClasses } from './generation-classes.ts';
import { type chosenContext, type ProjectContext, rulesAfterDesigns } from './generation-context.ts';
import { ModelField } from './model-field.tsx';
import { SelectedDesignsField } from './selected-designs-field.tsx';

/**
 * A fixed id, so at most one of these forms may be in the document at a time.
 */
const generationFormId = 'ai-testcase-generation-form';

type Props = {
  projectId: string;
  project: ProjectContext & { ruleGroups: readonly RuleGroup[] };
  form: UseFormReturn<AiGenerationForm, unknown, AiGenerationForm>;
  /**
   * Derived by the parent from the form's ids and the project. The design field shows these ids,
   * not the raw ones in the form.
   */
  context: ReturnType<typeof chosenContext>;
  profiles: ReturnType<typeof useAiTestCaseProfiles>;
  disabled: boolean;
  /**
   * Called without the event, after the browser's own submission has been stopped.
   */
  onSubmit: () => void;
  /** The row at the foot. */
  children: ReactNode;
};

/** What the model is to do, and with which part of the project. */
export function SetupPane(props: Props) {
  const { projectId, project, form, context, profiles, disabled, onSubmit, children } = props;
  const { control, register, setValue, getValues } = form;
  const { t } = useTranslation();
  const message = useFieldMessage();
  const { errors } = useFormState({ control });
  // Only these three values are watched here. The request text is registered instead, so typing in
  // it does not go through this subscription.
  const [profileId, mode, maxSteps] = useWatch({ control, name: ['profileId', 'mode', 'maxSteps'] });
  // For fields that can show an error: validating along with the change lets a message vanish as
  // soon as the choice is valid. Mode and step limit are set without it.
  const checked = { shouldValidate: true, shouldDirty: true };

  // Changes designs and rules together, since the rules that are chosen depend on the designs.
  function chooseDesigns(designIds: string[]): void {
    // Must come before designIds is set: getValues still returns the previous designs here, and
    // the helper is given both them and the new ones. In the reverse order it would receive the
    // new designs twice and could not tell what had changed.
    setValue('ruleIds', rulesAfterDesigns(project.designs, getValues(), designIds), checked);
    setValue('designIds', designIds, checked);
  }

  // The browser's own checks are off, so that errors appear as the translated messages beside the
  // fields. The step limit is offered only in pipeline mode; its select works with strings, hence
  // the conversion to and from a number, and a null from it is ignored. While disabled, the
  // request is read-only rather than disabled, so its text can still be focused, scrolled and
  // copied. The errors of designIds have the type of an array field and are cast to that of a
  // single field for the message helper.
  return (
    <form
      id={generationFormId}
      className={generationPart('pane')}
      noValidate
      onKeyDown={ignoreEnterInFields}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        onSubmit();
      }}
    >
      <div className={generationPart('content')}>
        <Paper withBorder p="md" radius="md" className={generationPart('card')}>
          <Title order={3} size="h5">
            {t('testcases.ai.step.setup')}
          </Title>
          <ModelField
            query={profiles}
            value={profileId}
            onChange={(id) => setValue('profileId', id, checked)}
            disabled={disabled}
            error={message(errors.profileId)}
          />
          <Radio.Group
            label={t('testcases.ai.mode')}
            value={mode}
            onChange={(next) => setValue('mode', next as AiGenerationForm['mode'], { shouldDirty: true })}
          >
            <div className={generationPart('modes')}>
              {(['pipeline', 'fast'] as const).map((option) => (
                <Radio.Card
                  key={option}
                  value={option}
                  radius="md"
                  p="sm"
                  disabled={disabled}
                  className={generationPart('mode')}
                >
                  <Radio.Indicator size="xs" disabled={disabled} />
                  <span>
                    <Text size="sm" fw={600} span display="block">
                      {t(`testcases.ai.mode.${option}`)}
                    </Text>
                    <Text size="xs" c="dimmed" span display="block">
                      {t(`testcases.ai.mode.${option}Help`)}
                    </Text>
                  </span>
                </Radio.Card>
              ))}
            </div>
          </Radio.Group>
          {mode === 'pipeline' && (
            <Select
              classNames={generationSelectClasses}
              label={t('testcases.ai.maxSteps')}
              description={t('testcases.ai.maxStepsHelp')}
              data={MAX_STEPS_OPTIONS.map((count) => ({
                value: String(count),
                label: t('testcases.ai.maxStepsOption', { count }),
              }))}
              value={String(maxSteps)}
              onChange={(count) => count && setValue('maxSteps', Number(count), { shouldDirty: true })}
              allowDeselect={false}
              disabled={disabled}
            />
          )}
          <SelectedDesignsField
            projectId={projectId}
            designs={project.designs}
            connections={project.connections}
            value={context.designIds}
            onChange={chooseDesigns}
            disabled={disabled}
            error={message(errors.designIds as typeof errors.profileId)}
          />
          {context.disconnectedCount > 0 && (
            <Alert role="alert" color="orange">
              {t('testcases.ai.context.disconnectedDesigns', { count: context.disconnectedCount })}
            </Alert>
          )}
          <Textarea
            {...register('featureDescription')}
            classNames={generationFieldClasses}
            label={t('testcases.ai.request')}
            description={t('testcases.ai.requestHelp')}
            placeholder={t('testcases.ai.requestPlaceholder')}
            autosize
            minRows={4}
            maxRows={12}
            maxLength={5000}
            readOnly={disabled}
            error={message(errors.featureDescription)}
          />
        </Paper>
        <ContextCard
          context={context}
          ruleGroups={project.ruleGroups}
          disabled={disabled}
          onChange={(ruleIds) => setValue('ruleIds', ruleIds, checked)}
        />
      </div>
      <footer className={generationPart('actions')} data-stays="below">
        {children}
      </footer>
    </form>
  );
}
