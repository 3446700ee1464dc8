import { Button, Group, Stack, Textarea, TextInput } from '@mantine/core';
import { Controller, useForm } from 'react-hook-form';
import { z } from 'zod';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { isPlatform, platforms } from '../../core/controls/platforms/platforms.tsx';
import type { TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const planSchema = z.object({
  platform: z.enum(platforms, 'testPlans.platformRequired'),
  title: z.string().regex(/\S/, 'testPlans.nameRequired').max(500),
  description: z.string().max(10_000),
});
export type TestPlanFormValues = z.infer<typeof planSchema>;

type Props = {
  milestoneId: string;
  /** The plan that is edited; none when a new one is made. */
  initialData?: TestPlan;
  onSave: (values: TestPlanFormValues) => Promise<void>;
  isLoading?: boolean;
  disabled?: boolean;
  onClose: () => void;
};

export function TestPlanForm({
  milestoneId,
  initialData,
  onSave,
  isLoading = false,
  disabled = false,
  onClose,
}: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const leaveForm = useLeaveForms();
  const { platform = 'ANDROID', title = '', description = '' } = initialData ?? {};
  // What is changed elsewhere meanwhile shows in the fields that the user hasn't touched.
  const form = useForm<TestPlanFormValues, unknown, TestPlanFormValues>({
    values: { platform, title, description },
    resetOptions: { keepDirtyValues: true },
    resolver: schemaResolver(planSchema),
  });
  const { errors, isDirty } = form.formState;
  useUnsavedWork(isDirty);
  useKeptForm(`test plan ${initialData?.id ?? `of ${milestoneId}`}`, form);
  const isLocked = disabled || isLoading;

  const submit = async (values: TestPlanFormValues) => {
    if (!isLocked) await onSave(values);
  };
  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <Controller
          control={form.control}
          name="platform"
          render={({ field }) => (
            <PlatformSelect
              label={t('testPlans.platform')}
              placeholder={t('testPlans.platformPlaceholder')}
              required
              value={isPlatform(field.value) ? field.value : null}
              onChange={field.onChange}
              error={messageOf(errors.platform)}
              disabled={isLocked}
            />
          )}
        />
        <TextInput
          {...form.register('title')}
          label={t('testPlans.name')}
          placeholder={t('testPlans.namePlaceholder')}
          required
          data-autofocus
          error={messageOf(errors.title)}
          disabled={isLocked}
        />
        <Textarea
          {...form.register('description')}
          label={t('common.description')}
          placeholder={t('testPlans.descriptionPlaceholder')}
          autosize
          minRows={3}
          maxRows={12}
          error={messageOf(errors.description)}
          disabled={isLocked}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isLoading} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isLoading} disabled={disabled}>
            {t(initialData ? 'common.edit' : 'common.create')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
