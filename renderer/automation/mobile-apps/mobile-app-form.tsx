/*
 * Holds the form that registers a mobile app or changes a stored one. The typed values are kept by
 * useKeptForm, checked by the schema on submitting and then handed to record.save, which calls
 * back into this form to send them through useRegisterMobileApp. The callback answers with what is
 * stored from then on. The parent is told of edits, of a running save and of its success. Platform
 * and identifier can only be set while registering, so a change concerns just the name and the
 * launch activity.
 */
import { Group, Select, Stack, TextInput } from '@mantine/core';
import { Controller } from 'react-hook-form';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { MobileApp } from '../../core/data/mobile-apps/mobile-app.ts';
import {
  type MobileAppRegistrationInput,
  type MobileAppRegistrationValues,
  mobileAppRegistrationSchema,
} from '../../core/data/mobile-apps/mobile-app-registration.ts';
import { useRegisterMobileApp } from '../../core/data/mobile-apps/use-register-mobile-app.ts';
import { ChangedMeanwhile } from '../../core/errors/changed-meanwhile.ts';
import { fieldClasses, selectClasses } from '../../core/forms/field-classes.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  projectId: string;
  /** The app that is changed; null registers a new one. */
  initial: MobileApp | null;
  disabled: boolean;
  onSaving: (isSaving: boolean) => void;
  /** Called with the app's name, once all that was typed is stored. */
  onSaved: (name: string) => void;
  /**
   * Called on edits, and once more when a save begins.
   */
  onChanged: () => void;
};

const platformOptions = [
  { value: 'ANDROID', label: 'Android' },
  { value: 'IOS', label: 'iOS' },
];
/**
 * Both the start of a new registration and what is handed back after one, since the form for new
 * apps has no stored app behind it.
 */
const noApp: MobileAppRegistrationInput = {
  platform: 'ANDROID',
  name: '',
  appIdentifier: '',
  launchActivity: '',
};
/**
 * Message keys by form field, by which FieldConflicts names a field in the user's language.
 */
const labels = {
  name: 'desktopMobileApps.name',
  platform: 'desktopMobileApps.platform',
  appIdentifier: 'desktopMobileApps.identifier',
  launchActivity: 'desktopMobileApps.activity',
} as const;
/**
 * Builds a class name: element('name') gives vostrel-desktop-mobile-apps__name.
 */
const element = (name: string) => `vostrel-desktop-mobile-apps__${name}`;

/** Registers an app for a project's mobile tests, or changes one. */
export function MobileAppForm({ projectId, initial, disabled, onSaving, onSaved, onChanged }: Props) {
  const { t } = useTranslation();
  const registration = useRegisterMobileApp(projectId);
  const stored = initial ? valuesOf(initial) : noApp;
  // The name tells the forms apart by app and project: a new app in project p is 'mobile app new
  // of p', so what is typed there doesn't mix with an edit of a stored app.
  const { form, record } = useKeptForm<MobileAppRegistrationInput, MobileAppRegistrationValues>({
    name: `mobile app ${initial?.id ?? 'new'} of ${projectId}`,
    resolver: schemaResolver(mobileAppRegistrationSchema),
    stored,
  });
  const { errors } = form.formState;
  useReportedFlag(record.isSaving, onSaving);

  const submit = async (values: MobileAppRegistrationValues) => {
    // Keeps a second submit from starting another save while one is running.
    if (disabled || record.isSaving) return;
    onChanged();
    // For a new app all values are sent; for a stored one, the change goes along with the app as
    // it was seen, so that a change made by somebody else meanwhile can be noticed.
    const isComplete = await record.save(values, async (change, seen) => {
      if (!initial) {
        await registration.mutateAsync(values);
        return noApp;
      }
      // Only these two fields are taken from seen, because they are the ones that can be edited
      // here; the rest, such as the id and the platform, comes from initial.
      const { name, launchActivity } = seen;
      const seenApp = { ...initial, name, launchActivity: launchActivity ?? '' };
      return valuesOf(await registration.mutateAsync({ seen: seenApp, change }));
    });
    // Not called after an incomplete save, when something typed is still to be stored.
    if (isComplete) onSaved(values.name);
  };

  // With noValidate the browser shows no messages of its own for required fields; handleSubmit
  // runs the schema and calls submit only if it passes.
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
          disabled={disabled}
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
                // Choosing an option calls this handler directly, so the form's own onChange can't
                // be relied on to notice it.
                onChanged();
                // The activity field is hidden for iOS. Without the reset, an activity typed for
                // Android, such as '.MainActivity', could be submitted unseen.
                if (platform === 'IOS') form.setValue('launchActivity', '');
              }}
              allowDeselect={false}
              required
              disabled={disabled || initial !== null}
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
          disabled={disabled || initial !== null}
        />
        {form.watch('platform') === 'ANDROID' && (
          <TextInput
            {...form.register('launchActivity')}
            classNames={fieldClasses(element('activity'))}
            label={t('desktopMobileApps.activity')}
            placeholder=".MainActivity"
            maxLength={200}
            error={errors.launchActivity && t('desktopMobileApps.validation')}
            disabled={disabled}
          />
        )}
        <FieldConflicts record={record} labelOf={(field) => t(labels[field])} />
        {!(registration.error instanceof ChangedMeanwhile) && (
          <WorkspaceStateView error={registration.error} centered={false} />
        )}
        <Group>
          <SubmitButton loading={record.isSaving} disabled={disabled}>
            {t(initial ? 'desktopMobileApps.update' : 'desktopMobileApps.register')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}

/**
 * Reduces an app to the four fields of the form, with a string for a missing launch activity, as a
 * text field needs one. It is used both for the app that comes in and for the server's answer to a
 * change. Being a const below the component is fine, since it is read only when the component
 * renders.
 */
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
