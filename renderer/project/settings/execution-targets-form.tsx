import { Button, Group, TextInput } from '@mantine/core';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import {
  type ExecutionTargets,
  executionTargetsSchema,
} from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { PlatformIcon } from '../../core/controls/platforms/platforms.tsx';
import { PLATFORM_TARGET_FIELDS } from '../../core/data/projects/platform-target-fields.ts';
import type { Project, ProjectUpdateInput } from '../../core/data/projects/project-records.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { projectExecutionSettingsClass } from './project-execution-settings-class.ts';

type Props = {
  project: Project;
  disabled: boolean;
  saving: boolean;
  /** Rejects when the service refused; the form then keeps what was typed. */
  onSave: (change: ProjectUpdateInput) => Promise<unknown>;
};

const [web, ...mobile] = PLATFORM_TARGET_FIELDS;

export function ExecutionTargetsForm({ project, disabled, saving, onSave }: Props) {
  const { t } = useTranslation();
  // What the form began with: a save on top of targets that somebody else has changed since is refused.
  const [origin, setOrigin] = useState(project);
  const form = useForm({ values: targetsOf(origin), resolver: schemaResolver(executionTargetsSchema) });
  const { isDirty, errors } = form.formState;
  if (origin !== project && (!isDirty || hasSameTargets(origin, project))) setOrigin(project);
  useUnsavedWork(isDirty);
  useKeptForm(`targets ${project.id}`, form);

  const save = async (targets: ExecutionTargets) => {
    const { androidPackage, iosBundleId, webUrl } = targets;
    const change = {
      androidPackage: androidPackage || null,
      iosBundleId: iosBundleId || null,
      webUrl: webUrl || null,
      expectedUpdatedAt: origin.updatedAt,
    };
    if (await awaitSuccess(onSave(change))) form.reset(targets);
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
        <Group justify="flex-end">
          <Button type="submit" size="xs" loading={saving} disabled={disabled || !isDirty}>
            {t('common.save')}
          </Button>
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

const hasSameTargets = (one: Project, other: Project) =>
  PLATFORM_TARGET_FIELDS.every(({ field }) => one[field] === other[field]);
