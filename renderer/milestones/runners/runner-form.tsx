import { Button, Group, Stack, Textarea, TextInput } from '@mantine/core';
import { Controller, useForm } from 'react-hook-form';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectMemberSelect } from '../records/project-member-select.tsx';
import { RunnerFormSchema, type RunnerFormValues } from './runner-form-schema.ts';

type Props = {
  projectId: string;
  testPlanId: string;
  disabled?: boolean;
  /** The runner that is edited; none when a new one is made. */
  initialData?: TestRunner;
  /** Tells of a failure by itself; the form keeps what was entered then. */
  onSave: (values: RunnerFormValues) => Promise<unknown>;
  isLoading?: boolean;
  onClose: () => void;
};

export function RunnerForm(props: Props) {
  const { projectId, testPlanId, disabled = false, initialData, onSave, isLoading = false, onClose } = props;
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const leaveForm = useLeaveForms();
  const form = useForm<RunnerFormValues, unknown, RunnerFormValues>({
    defaultValues: {
      name: initialData?.name ?? '',
      description: initialData?.description ?? '',
      managerId: initialData?.managerId ?? null,
    } satisfies RunnerFormValues,
    resolver: schemaResolver(RunnerFormSchema),
  });
  const { errors, isDirty, isSubmitting } = form.formState;
  useUnsavedWork(isDirty);
  useKeptForm(`runner ${initialData?.id ?? `of ${testPlanId}`}`, form);
  const isBusy = isLoading || isSubmitting;
  const isLocked = disabled || isBusy;

  const submit = async (values: RunnerFormValues) => {
    if (!disabled) await awaitSuccess(onSave(values));
  };

  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <TextInput
          {...form.register('name')}
          label={t('testRunners.name')}
          placeholder={t('testRunners.namePlaceholder')}
          required
          data-autofocus
          error={messageOf(errors.name)}
          disabled={isLocked}
        />
        <Textarea
          {...form.register('description')}
          label={t('common.description')}
          placeholder={t('testRunners.descriptionPlaceholder')}
          autosize
          minRows={3}
          maxRows={12}
          error={messageOf(errors.description)}
          disabled={isLocked}
        />
        <Controller
          control={form.control}
          name="managerId"
          render={({ field: { ref, ...field } }) => (
            <ProjectMemberSelect
              {...field}
              ref={ref}
              projectId={projectId}
              label={t('testRunners.tester')}
              placeholder={t('testRunners.testerPlaceholder')}
              searchable
              disabled={isLocked}
            />
          )}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isBusy} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isBusy} disabled={disabled}>
            {t(initialData ? 'common.edit' : 'common.create')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
