import { Button, Group, Select, Textarea, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { Controller, useForm } from 'react-hook-form';
import { z } from 'zod';
import type { Project, ProjectUpdateInput } from '../../core/data/projects/project-records.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { descriptionMaxLength, titleMaxLength } from '../project-form.ts';

type Props = {
  project: Project;
  saving: boolean;
  onSave: (change: ProjectUpdateInput) => Promise<unknown>;
};

const generalSchema = z.object({
  title: z.string().trim().min(1, 'settings.projectNameRequired').max(titleMaxLength),
  description: z.string().max(descriptionMaxLength).trim(),
  status: z.enum(['ACTIVE', 'ARCHIVED']),
});
type GeneralValues = z.infer<typeof generalSchema>;

/** The project's name, description and status. Only changed fields are sent. */
export function ProjectGeneralForm({ project, saving, onSave }: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  // A change by somebody else is shown only while nothing is typed, or that would be lost.
  const [origin, setOrigin] = useState(project);
  const form = useForm({ values: valuesOf(origin), resolver: schemaResolver(generalSchema) });
  const { errors, isDirty, dirtyFields } = form.formState;
  if (origin !== project && !isDirty) setOrigin(project);
  useUnsavedWork(isDirty);
  useKeptForm(`project ${project.id}`, form);

  const save = async (values: GeneralValues) => {
    const { title, description, status } = values;
    const change = {
      ...(dirtyFields.title && { title }),
      ...(dirtyFields.description && { description }),
      ...(dirtyFields.status && { status }),
    };
    if (!(await awaitSuccess(onSave(change)))) return;
    form.reset(values);
    notifications.show({ color: 'green', message: t('settings.saved') });
  };

  return (
    <SettingsSection title={t('settings.general')} description={t('settings.generalHelp')}>
      <form className="vostrel-desktop-settings__form" noValidate onSubmit={form.handleSubmit(save)}>
        <TextInput
          {...form.register('title')}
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
              data={[
                { value: 'ACTIVE', label: t('projects.status.active') },
                { value: 'ARCHIVED', label: t('projects.status.archived') },
              ]}
              value={field.value}
              onChange={(status) => field.onChange(status ?? 'ACTIVE')}
              allowDeselect={false}
            />
          )}
        />
        <Group justify="flex-end">
          <Button type="submit" size="xs" loading={saving} disabled={!isDirty}>
            {t('common.save')}
          </Button>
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
