import { Button, Group, Select, Stack, TextInput } from '@mantine/core';
import { useRef } from 'react';
import { Controller, useForm } from 'react-hook-form';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';
import {
  type MobileAppRegistrationInput,
  type MobileAppRegistrationValues,
  mobileAppRegistrationSchema,
} from '../../core/data/mobile-apps/mobile-app-registration.ts';
import { useRegisterMobileApp } from '../../core/data/mobile-apps/use-register-mobile-app.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { fieldClasses, selectClasses } from '../../core/forms/field-classes.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  projectId: string;
  /** The app that is changed; null registers a new one. */
  initial: MobileApp | null;
  disabled: boolean;
  onSaving: (isSaving: boolean) => void;
  onSaved: (app: MobileApp) => void;
  onChanged: () => void;
};

const platformOptions = [
  { value: 'ANDROID', label: 'Android' },
  { value: 'IOS', label: 'iOS' },
];
const noApp: MobileAppRegistrationInput = {
  platform: 'ANDROID',
  name: '',
  appIdentifier: '',
  launchActivity: '',
};
const element = (name: string) => `vostrel-desktop-mobile-apps__${name}`;

/** Registers an app for a project's mobile tests, or changes one. */
export function MobileAppForm({ projectId, initial, disabled, onSaving, onSaved, onChanged }: Props) {
  const { t } = useTranslation();
  const registration = useRegisterMobileApp(projectId);
  const isRunning = useRef(false);
  const form = useForm<MobileAppRegistrationInput, unknown, MobileAppRegistrationValues>({
    defaultValues: initial ? valuesOf(initial) : noApp,
    resolver: schemaResolver(mobileAppRegistrationSchema),
  });
  const { errors, isDirty } = form.formState;
  const isLocked = disabled || registration.isPending;
  useUnsavedWork(isDirty);
  useKeptForm(`mobile app ${initial?.id ?? 'new'} of ${projectId}`, form);
  useReportedFlag(registration.isPending, onSaving);

  const submit = async (values: MobileAppRegistrationValues) => {
    if (disabled || isRunning.current) return;
    isRunning.current = true;
    onChanged();
    const expectedUpdatedAt = initial?.updatedAt;
    const saving = registration.mutateAsync({ ...values, ...(expectedUpdatedAt && { expectedUpdatedAt }) });
    if (await awaitSuccess(saving)) {
      form.reset(noApp);
      onSaved(await saving);
    }
    isRunning.current = false;
  };

  return (
    <form noValidate onSubmit={form.handleSubmit(submit)} onChange={onChanged}>
      <Stack gap="sm">
        <TextInput
          {...form.register('name')}
          classNames={fieldClasses(element('name'))}
          label={t('desktopMobileApps.name')}
          required
          maxLength={100}
          error={errors.name && t('desktopMobileApps.validation')}
          disabled={isLocked}
        />
        <Controller
          control={form.control}
          name="platform"
          render={({ field: { value, onChange } }) => (
            <Select
              classNames={selectClasses(element('platform'))}
              label={t('desktopMobileApps.platform')}
              data={platformOptions}
              value={value}
              onChange={(platform) => {
                onChange(platform);
                onChanged();
                if (platform === 'IOS') form.setValue('launchActivity', '');
              }}
              allowDeselect={false}
              required
              disabled={isLocked || initial !== null}
            />
          )}
        />
        <TextInput
          {...form.register('appIdentifier')}
          classNames={fieldClasses(element('identifier'))}
          label={t('desktopMobileApps.identifier')}
          placeholder="com.example.app"
          required
          maxLength={200}
          error={errors.appIdentifier && t('desktopMobileApps.identifierInvalid')}
          disabled={isLocked || initial !== null}
        />
        {form.watch('platform') === 'ANDROID' && (
          <TextInput
            {...form.register('launchActivity')}
            classNames={fieldClasses(element('activity'))}
            label={t('desktopMobileApps.activity')}
            placeholder=".MainActivity"
            maxLength={200}
            error={errors.launchActivity && t('desktopMobileApps.validation')}
            disabled={isLocked}
          />
        )}
        <WorkspaceStateView error={registration.error} centered={false} />
        <Group>
          <Button type="submit" loading={registration.isPending} disabled={disabled}>
            {t(initial ? 'desktopMobileApps.update' : 'desktopMobileApps.register')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
}

const valuesOf = ({
  name,
  platform,
  appIdentifier,
  launchActivity,
}: MobileApp): MobileAppRegistrationInput => ({
  name,
  platform,
  appIdentifier,
  launchActivity: launchActivity ?? '',
});
