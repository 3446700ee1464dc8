import { Button, Group, Select, Textarea, TextInput } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { Controller, useForm } from 'react-hook-form';
import { z } from 'zod';
import type { Project, ProjectUpdateInput } from '../../core/data/project-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { SettingsSection } from '../../desktop/settings/settings-section.tsx';
import { hasSucceeded } from '../has-succeeded.ts';
import { descriptionMaxLength, titleMaxLength } from '../project-form.ts';
import { schemaResolver } from '../schema-resolver.ts';
import { useFieldMessage } from '../use-field-message.ts';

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

/** What the project is called and whether work goes on in it. A change made elsewhere replaces what is typed. */
export function ProjectGeneralForm({ project, saving, onSave }: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const form = useForm({
    values: {
      title: project.title,
      description: project.description ?? '',
      status: project.status === 'ARCHIVED' ? 'ARCHIVED' : 'ACTIVE',
    } satisfies GeneralValues as GeneralValues,
    resolver: schemaResolver(generalSchema),
  });
  const { errors } = form.formState;

  const save = async (values: GeneralValues) => {
    if (await hasSucceeded(onSave(values))) {
      notifications.show({ color: 'green', message: t('settings.saved') });
    }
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
          <Button type="submit" size="xs" loading={saving}>
            {t('common.save')}
          </Button>
        </Group>
      </form>
    </SettingsSection>
  );
}
