/*
 * Edits the app identifiers and the web address that runs of a project are aimed at. A project
 * stores a missing target as null while inputs need text, so targetsOf converts on the way in and
 * emptyToNull on the way out. Saving goes through the kept record, which hands over the change and
 * the values it was based on, and the project that comes back is converted again for the form.
 */
import { Group, TextInput } from '@mantine/core';
import {
  type ExecutionTargets,
  executionTargetsSchema,
} from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { announce } from '../../core/controls/news/announce.ts';
import { PlatformIcon } from '../../core/controls/platforms/platforms.tsx';
import { PLATFORM_TARGET_FIELDS } from '../../core/data/projects/platform-target-fields.ts';
import type { Project, ProjectFields } from '../../core/data/projects/project-records.ts';
import type { SeenChange } from '../../core/data/writes/change-seen-record.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { projectExecutionSettingsClass } from './project-execution-settings-class.ts';

type Props = {
  project: Project;
  disabled: boolean;
  saving: boolean;
  /** Rejects when the service refused; the form then keeps what was typed. */
  onSave: (change: SeenChange<Project, ProjectFields>) => Promise<Project>;
};

/**
 * Takes the first entry for the web, so this depends on the order of the shared list. The form
 * shows that entry last.
 */
const [web, ...mobile] = PLATFORM_TARGET_FIELDS;

export function ExecutionTargetsForm({ project, disabled, saving, onSave }: Props) {
  const { t } = useTranslation();
  // The two converters are constants declared further down. That works because they are first
  // called when the component renders, after the module has loaded.
  const targets = targetsOf(project);
  // The project's id is part of the name, so the entries of two projects don't share one.
  const { form, record } = useKeptForm({
    name: `targets ${project.id}`,
    resolver: schemaResolver(executionTargetsSchema),
    stored: targets,
  });
  const { isDirty, errors } = form.formState;

  const save = async (values: ExecutionTargets) => {
    // The values the form was based on are laid over the current project. What goes out as seen
    // therefore holds those values, even when the project has changed since.
    const isStored = await record.save(values, async (change, seen) =>
      targetsOf(await onSave({ seen: { ...project, ...seen }, change: emptyToNull(change) })),
    );
    // Nothing is announced unless the record reports that the change was stored.
    if (isStored) announce(t('common.news.saved', { title: t('executionTargets.title') }));
  };

  return (
    <SettingsSection title={t('executionTargets.title')} description={t('executionTargets.description')}>
      <form className="vostrel-desktop-settings__form" noValidate onSubmit={form.handleSubmit(save)}>
        {[...mobile, web].map(({ platform, field, placeholder }) => (
          <TextInput
            key={field}
            {...form.register(field)}
            className={projectExecutionSettingsClass(field)}
            label={t(`executionTargets.${field}`)}
            placeholder={placeholder}
            leftSection={<PlatformIcon platform={platform} />}
            maxLength={field === 'webUrl' ? 2048 : 200}
            error={errors[field] && t('executionTargets.invalid')}
            disabled={disabled}
          />
        ))}
        <FieldConflicts record={record} labelOf={(field) => t(`executionTargets.${field}`)} />
        <Group justify="flex-end">
          <SubmitButton size="xs" loading={saving} disabled={disabled || !isDirty}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </form>
    </SettingsSection>
  );
}

const targetsOf = ({ androidPackage, iosBundleId, webUrl }: Project): ExecutionTargets => ({
  androidPackage: androidPackage ?? '',
  iosBundleId: iosBundleId ?? '',
  webUrl: webUrl ?? '',
});

/**
 * Works on partial changes: { webUrl: '' } becomes { webUrl: null }, and a field that is absent
 * stays absent, so it isn't cleared by accident.
 */
const emptyToNull = (targets: Partial<ExecutionTargets>) =>
  Object.fromEntries(Object.entries(targets).map(([field, target]) => [field, target || null]));
