import { Button, TextInput } from '@mantine/core';
import { useId } from 'react';
import { MobileSecretRequest } from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { SecretWrites } from './use-secret-writes.ts';

const MobileSecretForm = MobileSecretRequest.omit({ scope: true });

type Props = {
  fixedName: string | undefined;
  initialName: string;
  enabled: boolean;
  writes: SecretWrites;
};

export function SecretForm({ fixedName, initialName, enabled, writes }: Props) {
  const { t } = useTranslation();
  const { form } = useKeptForm({
    name: null,
    resolver: schemaResolver(MobileSecretForm),
    initial: { name: fixedName ?? initialName, value: '' },
  });
  const { register, handleSubmit, reset, formState } = form;
  const { errors } = formState;
  const isBusy = writes.isRegistering || writes.removing !== undefined;
  const isOff = !enabled || isBusy;

  const submit = handleSubmit(async (secret) => {
    if (isOff) return;
    if (await writes.register(secret)) reset({ name: fixedName ?? '', value: '' });
  });

  return (
    <form
      id={`vostrel-mobile-secret-${useId()}`}
      className="vostrel-desktop-mobile-secrets__form"
      noValidate
      onSubmit={submit}
    >
      <TextInput
        {...register('name')}
        label={t('desktopSecrets.name')}
        description={t('desktopSecrets.nameHint')}
        required
        maxLength={128}
        autoComplete="off"
        spellCheck={false}
        readOnly={fixedName !== undefined}
        disabled={isOff}
        data-autofocus={!fixedName && !initialName ? true : undefined}
        error={errors.name && t('desktopSecrets.invalidName')}
      />
      <TextInput
        {...register('value')}
        type="password"
        label={t('desktopSecrets.value')}
        description={t('desktopSecrets.valueHint')}
        required
        maxLength={4096}
        // Otherwise the browser offers the user's own passwords.
        autoComplete="new-password"
        disabled={isOff}
        data-autofocus={fixedName || initialName ? true : undefined}
        error={errors.value && t('desktopSecrets.invalidValue')}
      />
      <Button
        type="submit"
        className="vostrel-desktop-mobile-secrets__register"
        loading={writes.isRegistering}
        disabled={!enabled || writes.removing !== undefined}
      >
        {t('desktopSecrets.register')}
      </Button>
    </form>
  );
}
