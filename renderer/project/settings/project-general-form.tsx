import { Group, Select, Textarea, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { Controller } from 'react-hook-form';
import { z } from 'zod';
import type { Project, ProjectFields, ProjectStatus } from '../../core/data/projects/project-records.ts';
import type { SeenChange } from '../../core/data/writes/change-seen-record.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { descriptionMaxLength, titleMaxLength } from '../project-form.ts';

type Props = {
  project: Project;
  saving: boolean;
  onSave: (change: SeenChange<Project, ProjectFields>) => Promise<Project>;
};

const statuses = ['ACTIVE', 'ARCHIVED'] as const;
const statusTexts = { ACTIVE: 'projects.status.active', ARCHIVED: 'projects.status.archived' } as const;
const labels = {
  title: 'settings.projectName',
  description: 'settings.projectDescription',
  status: 'settings.projectStatus',
} as const;

const generalSchema = z.object({
  title: z.string().trim().min(1, 'settings.projectNameRequired').max(titleMaxLength),
  description: z.string().max(descriptionMaxLength).trim(),
  status: z.enum(statuses),
});
type GeneralValues = z.infer<typeof generalSchema>;

/** The project's name, description and status. Only changed fields are sent. */
export function ProjectGeneralForm({ project, saving, onSave }: Props) {
  const { t } = useTranslation();
  const stored = valuesOf(project);
  const { form, record, messageOf } = useKeptForm({
    name: `project ${project.id}`,
    resolver: schemaResolver(generalSchema),
    stored,
  });
  const { errors, isDirty } = form.formState;

  const save = async (values: GeneralValues) => {
    const isStored = await record.save(values, async (change, seen) =>
      valuesOf(await onSave({ seen: { ...project, ...seen }, change })),
    );
    if (isStored) notifications.show({ color: 'green', message: t('settings.saved') });
  };

  return (
    <SettingsSection title={t('settings.general')} description={t('settings.generalHelp')}>
      <form className="vostrel-desktop-settings__form" noValidate onSubmit={form.handleSubmit(save)}>
        <TextInput
          {...form.register('title', typedTitle)}
          label={t('settings.projectName')}
          placeholder={t('settings.projectName')}
          required
          error={messageOf(errors.title)}
        />
        <Textarea
          {...form.register('description')}
          label={t('settings.projectDescription')}
          placeholder={t('settings.projectDescriptionPlaceholder')}
          autosize
          minRows={4}
          error={messageOf(errors.description)}
        />
        <Controller
          control={form.control}
          name="status"
          render={({ field }) => (
            <Select
              label={t('settings.projectStatus')}
              data={statuses.map((value) => ({ value, label: t(statusTexts[value]) }))}
              value={field.value}
              onChange={(status) => field.onChange(status ?? 'ACTIVE')}
              allowDeselect={false}
            />
          )}
        />
        <FieldConflicts
          record={record}
          labelOf={(field) => t(labels[field])}
          textOf={(value, field) =>
            field === 'status' ? t(statusTexts[value as ProjectStatus]) : String(value)
          }
        />
        <Group justify="flex-end">
          <SubmitButton size="xs" loading={saving} disabled={!isDirty}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </form>
    </SettingsSection>
  );
}

const valuesOf = ({ title, description, status }: Project): GeneralValues => ({
  title,
  description: description ?? '',
  status: status === 'ARCHIVED' ? 'ARCHIVED' : 'ACTIVE',
});
