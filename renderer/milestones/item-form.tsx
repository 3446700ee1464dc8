import { Button, Group, Stack } from '@mantine/core';
import type { ReactNode } from 'react';
import type { FieldValues, UseFormReturn } from 'react-hook-form';
import { SubmitButton } from '../core/forms/submit-button.tsx';
import { useLeaveForms } from '../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../core/forms/use-reported-flag.ts';
import { useTranslation } from '../core/language/use-translation.ts';

export type ItemFormProps<Item> = {
  /** The record that is edited; none when a new one is made. */
  initialData?: Item;
  /** Nothing can be saved any more; what was entered stays in sight. */
  disabled: boolean;
  onBusyChange: (isBusy: boolean) => void;
  onSaved: () => void;
  onClose: () => void;
};

type Props<Values extends FieldValues, Output> = ItemFormProps<unknown> & {
  form: UseFormReturn<Values, unknown, Output>;
  /** Answers whether everything is stored. */
  save: (output: Output) => Promise<boolean>;
  children: ReactNode;
};

/** The form of a dialog around the fields of a plan or a runner, which closes once everything is stored. */
export function ItemForm<Values extends FieldValues, Output>(props: Props<Values, Output>) {
  const { form, save, initialData, disabled, onBusyChange, onSaved, onClose, children } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { isSubmitting } = form.formState;
  useReportedFlag(isSubmitting, onBusyChange);

  const submit = async (output: Output) => {
    if (disabled || !(await save(output))) return;
    onSaved();
    onClose();
  };
  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        {children}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isSubmitting} disabled={disabled}>
            {t(initialData ? 'common.edit' : 'common.create')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
