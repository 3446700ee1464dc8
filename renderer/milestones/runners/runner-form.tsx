/*
 * The form in which a runner is created or changed. The item form hook holds the values, the
 * schema checks them, and saving goes either to the create call or to the update call. The
 * surrounding item form gets the form and its save function, while the fields here only register
 * themselves and show their messages. Conflicting fields are listed below the inputs, with the
 * same labels as the inputs have.
 */
import { Textarea, TextInput } from '@mantine/core';
import { Controller } from 'react-hook-form';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useCreateTestRunner, useUpdateTestRunner } from '../../core/data/milestones/test-runners.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ItemForm, type ItemFormProps } from '../item-form.tsx';
import { ProjectMemberSelect } from '../records/project-member-select.tsx';
import { useMemberName } from '../records/use-member-name.ts';
import { useItemForm } from '../use-item-form.ts';
import { RunnerFormSchema, type RunnerFormValues } from './runner-form-schema.ts';

type Props = ItemFormProps<TestRunner> & { projectId: string; testPlanId: string };

export function RunnerForm(props: Props) {
  const { projectId, testPlanId, initialData, disabled } = props;
  const { t } = useTranslation();
  const memberName = useMemberName(projectId);
  const creation = useRepeatableCreate();
  const { mutateAsync: create } = useCreateTestRunner();
  const { mutateAsync: update } = useUpdateTestRunner();
  // The name tells drafts apart: an existing runner gives "runner" and its id, a new one "runner
  // of" and the plan's id, such as "runner of regression". Without the plan in it, text typed for
  // one plan would turn up in another.
  const { form, record, messageOf, save } = useItemForm({
    name: `runner ${initialData?.id ?? `of ${testPlanId}`}`,
    resolver: schemaResolver(RunnerFormSchema),
    item: initialData,
    valuesOf,
    // The form's values know nothing of the project and the plan, so both are added here, on
    // creation only.
    create: (values) => creation.send({ projectId, testPlanId, ...values }, create),
    update,
  });
  // React Hook Form tracks which parts of its state are read while drawing, so errors must be read
  // here for the messages to appear.
  const { errors } = form.formState;

  return (
    <ItemForm {...props} form={form} save={save}>
      <TextInput
        {...form.register('name', typedTitle)}
        label={t('testRunners.name')}
        placeholder={t('testRunners.namePlaceholder')}
        required
        data-autofocus
        error={messageOf(errors.name)}
        disabled={disabled}
      />
      <Textarea
        {...form.register('description')}
        label={t('common.description')}
        placeholder={t('testRunners.descriptionPlaceholder')}
        autosize
        minRows={3}
        maxRows={12}
        error={messageOf(errors.description)}
        disabled={disabled}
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
            disabled={disabled}
          />
        )}
      />
      <FieldConflicts
        record={record}
        labelOf={(field) => t(labels[field])}
        textOf={(value, field) => (field === 'managerId' ? memberName(value) : String(value))}
      />
    </ItemForm>
  );
}

/**
 * The field names are the keys, so each entry must match a field of the form values. The component
 * reads this only while drawing, when the module has long been evaluated, so it may stand below.
 */
const labels = {
  name: 'testRunners.name',
  description: 'common.description',
  managerId: 'testRunners.tester',
} as const;

/**
 * A new runner starts from empty texts rather than undefined, so the inputs are controlled from
 * the start. No tester is null and not an empty string, which the schema would refuse.
 */
const valuesOf = (runner: TestRunner | undefined): RunnerFormValues => ({
  name: runner?.name ?? '',
  description: runner?.description ?? '',
  managerId: runner?.managerId ?? null,
});
