import { Alert, Button, Group, PasswordInput, Stack, Text, TextInput } from '@mantine/core';
import { useState } from 'react';
import { WebCredentialValues } from '../../../../shared/contracts/web-runs/web-credentials.ts';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { useLeaveForms } from '../../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { AllowedOrigins } from './allowed-origins.tsx';
import type { WebCredentialsState } from './use-web-credentials.ts';

type Props = {
  opened: boolean;
  onClose: () => void;
  credentials: WebCredentialsState;
  environment: WebEnvironment;
};

const noLogin = { username: '', password: '' };

/** Takes a test login. What was typed is gone from the page as soon as it is stored. */
export function LoginDialog({ opened, ...props }: Props) {
  const { t } = useTranslation();
  return (
    <FormDialog
      className="vostrel-web-credentials__dialog"
      opened={opened}
      onClose={props.onClose}
      isBusy={props.credentials.isBusy}
      title={t('webCredentials.title')}
    >
      <LoginForm {...props} />
    </FormDialog>
  );
}

function LoginForm({ onClose, credentials, environment }: Omit<Props, 'opened'>) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const [seenVersion] = useState(environment.version);
  const { form } = useKeptForm({
    name: null,
    resolver: schemaResolver(WebCredentialValues),
    initial: noLogin,
  });
  const { register, handleSubmit, reset, formState } = form;
  const { errors } = formState;
  const { isBusy, canWrite, errorKey } = credentials;

  const submit = handleSubmit(async (values) => {
    if (!(await credentials.save(values))) return;
    reset();
    onClose();
  });

  // Not disabled, as that would take the focus from whoever types while something is read again.
  const fields = { required: true, readOnly: isBusy, spellCheck: false };
  return (
    <form noValidate autoComplete="off" onSubmit={submit}>
      <Stack gap="sm">
        {errorKey && (
          <Alert color="red" role="alert">
            {t(errorKey)}
          </Alert>
        )}
        {environment.version !== seenVersion && (
          <Alert color="yellow" role="alert" title={`${environment.name} · ${environment.baseUrl}`}>
            {t('webExecution.environmentRecheck')}
          </Alert>
        )}
        <Text size="sm">{t('webCredentials.replaceNotice')}</Text>
        <AllowedOrigins environment={environment} />
        <TextInput
          {...register('username')}
          {...fields}
          label={t('webCredentials.username')}
          autoComplete="off"
          data-autofocus
          error={errors.username && t('webCredentials.invalid')}
        />
        <PasswordInput
          {...register('password')}
          {...fields}
          label={t('webCredentials.password')}
          // Otherwise the browser offers the user's own passwords.
          autoComplete="new-password"
          visibilityToggleButtonProps={{ 'aria-label': t('webCredentials.togglePassword') }}
          visibilityToggleFocusable
          error={errors.password && t('webCredentials.invalid')}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isBusy} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" loading={isBusy} disabled={!canWrite}>
            {t('webCredentials.save')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
}
