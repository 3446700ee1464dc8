import { Button, Group, Text, TextInput } from '@mantine/core';
import { useForm } from 'react-hook-form';
import { IosSigning } from '../../../../shared/contracts/devices/ios-signing.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../../core/forms/submit-button.tsx';
import { useUnsavedWork } from '../../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = {
  initial: IosSigning | null;
  saving: boolean;
  removing: boolean;
  onSave: (settings: IosSigning) => void;
  onRemove: () => void;
};

const unset: IosSigning = { teamId: '', wdaBundleId: '' };
const plainInput = { autoComplete: 'off', spellCheck: false } as const;

export function IosSigningForm({ initial, saving, removing, onSave, onRemove }: Props) {
  const { t } = useTranslation();
  const { register, handleSubmit, formState } = useForm({
    resolver: schemaResolver(IosSigning),
    // A change of what is stored starts the form afresh; reading the same again leaves typed text alone.
    values: initial ?? unset,
  });
  const { errors, isDirty } = formState;
  const isBusy = saving || removing;
  useUnsavedWork(isDirty);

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
