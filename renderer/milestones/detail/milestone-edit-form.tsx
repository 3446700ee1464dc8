import { Button, Group, Stack } from '@mantine/core';
import type { MilestoneFormValues } from '../../core/data/milestones/milestone-form.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MilestoneFields, type MilestoneForm } from '../milestone-fields.tsx';

type Props = {
  form: MilestoneForm;
  isPending: boolean;
  readOnly: boolean;
  onSubmit: (values: MilestoneFormValues) => Promise<void>;
  onClose: () => void;
};

export function MilestoneEditForm({ form, isPending, readOnly, onSubmit, onClose }: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  useUnsavedWork(form.formState.isDirty);
  const submit = async (values: MilestoneFormValues) => {
    if (!readOnly && !isPending) await onSubmit(values);
  };
  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <MilestoneFields
          form={form}
          disabled={readOnly || isPending}
          classNamesOf={(field) => ({ root: `vostrel-milestone-detail-header__${field}` })}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isPending} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isPending} disabled={readOnly}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
