/*
 * Edits the team id and bundle id for signing, checks them against the `IosSigning` schema and
 * hands valid values to the caller. The caller does the saving and removing and reports them back
 * as flags, which lock the whole form. What is stored decides the status line and whether deleting
 * is possible.
 */
import { Button, Group, Text, TextInput } from '@mantine/core';
import { IosSigning } from '../../../../shared/contracts/devices/ios-signing.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  /**
   * Null when nothing is stored: the inputs then start empty and the delete button is disabled.
   */
  initial: IosSigning | null;
  saving: boolean;
  removing: boolean;
  onSave: (settings: IosSigning) => void;
  onRemove: () => void;
};

/**
 * Gives both inputs a defined starting value when nothing is stored.
 */
const unset: IosSigning = { teamId: '', wdaBundleId: '' };
const plainInput = { autoComplete: 'off', spellCheck: false } as const;

export function IosSigningForm({ initial, saving, removing, onSave, onRemove }: Props) {
  const { t } = useTranslation();
  const { form } = useKeptForm({
    name: 'ios signing',
    resolver: schemaResolver(IosSigning),
    stored: initial ?? unset,
  });
  const { register, handleSubmit, formState } = form;
  const { errors } = formState;
  // Either operation locks the inputs and both buttons, so a save and a removal can't be started
  // on top of each other from here.
  const isBusy = saving || removing;

  // `noValidate` turns off the browser's own checks, so the translated messages appear instead.
  // The submit handler passes on the settings alone and drops the event that `handleSubmit` adds,
  // which matters because the caller hands over a `mutate` whose second argument is its options.
  return (
    <form
      className="vostrel-desktop-settings__form"
      noValidate
      onSubmit={handleSubmit((settings) => onSave(settings))}
    >
      <TextInput
        {...register('teamId')}
        {...plainInput}
        label={t('desktopIosSigning.teamId')}
        required
        maxLength={10}
        disabled={isBusy}
        error={errors.teamId && t('desktopIosSigning.teamInvalid')}
      />
      <TextInput
        {...register('wdaBundleId')}
        {...plainInput}
        label={t('desktopIosSigning.bundleId')}
        required
        maxLength={255}
        disabled={isBusy}
        error={errors.wdaBundleId && t('desktopIosSigning.bundleInvalid')}
      />
      <Text size="sm" c="dimmed" role="status">
        {t(initial ? 'desktopIosSigning.saved' : 'desktopIosSigning.empty')}
      </Text>
      <Group gap="xs">
        <SubmitButton size="xs" loading={saving} disabled={isBusy}>
          {t('common.save')}
        </SubmitButton>
        <Button
          variant="default"
          size="xs"
          loading={removing}
          disabled={!initial || isBusy}
          onClick={() => onRemove()}
        >
          {t('common.delete')}
        </Button>
      </Group>
    </form>
  );
}
