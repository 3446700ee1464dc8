import { TextInput } from '@mantine/core';
import { Controller, type UseFormReturn } from 'react-hook-form';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { PlatformIcon } from '../../core/controls/platforms/platforms.tsx';
import { PLATFORM_TARGET_FIELDS } from '../../core/data/projects/platform-target-fields.ts';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import { workspaceFieldClasses } from '../../core/forms/workspace-field-classes.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { ProjectFormValues } from '../project-form.ts';

type Props = {
  form: UseFormReturn<ProjectFormValues, unknown, ProjectFormValues>;
  disabled: boolean;
  /** The project exists and keeps what it was registered with. */
  isCreated: boolean;
};

/** What the project is tested on: the platforms, and one target for each. */
export function RegistrationTargets({ form, disabled, isCreated }: Props) {
  const { t } = useTranslation();
  const messageOf = useFieldMessage();
  const { errors } = form.formState;
  const platforms = form.watch('platforms');
  return (
    <>
      <Controller
        control={form.control}
        name="platforms"
        render={({ field, fieldState }) => (
          <PlatformSelect
            {...field}
            multiple
            className="vostrel-desktop-project-registration__platforms"
            label={t('desktopWorkspace.platforms')}
            description={t('desktopWorkspace.platformsHint')}
            required
            error={messageOf(fieldState.error)}
            disabled={disabled || isCreated}
          />
        )}
      />
      {PLATFORM_TARGET_FIELDS.filter(({ platform }) => platforms.includes(platform)).map(
        ({ platform, field, placeholder }) => (
          <TextInput
            key={field}
            {...form.register(field)}
            classNames={workspaceFieldClasses(`project-${kebabCase(field)}`)}
            label={t(`executionTargets.${field}`)}
            placeholder={placeholder}
            leftSection={<PlatformIcon platform={platform} />}
            required
            maxLength={field === 'webUrl' ? 2048 : 200}
            error={messageOf(errors[field])}
            disabled={disabled}
            readOnly={isCreated}
          />
        ),
      )}
    </>
  );
}

const kebabCase = (name: string) => name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);
