import { Alert, Badge, Button, Text, Title } from '@mantine/core';
import { useRef, useState } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { CredentialsPanelProps } from './credentials-panel-props.ts';
import { LoginDialog } from './login-dialog.tsx';
import './logins.css';
import { useWebCredentials } from './use-web-credentials.ts';

type Props = CredentialsPanelProps & {
  /** Each new number but 0 opens the dialog once. */
  openRequest?: number;
};

/** Manages the login that runs in this environment use. It is stored on this computer only. */
export function WebCredentialsPanel({ openRequest = 0, ...props }: Props) {
  const { t } = useTranslation();
  const credentials = useWebCredentials(props);
  const { hasLogin, errorKey, isBusy, canWrite } = credentials;
  const [isOpen, setIsOpen] = useState(false);
  const [servedRequest, setServedRequest] = useState(0);
  if (openRequest !== 0 && openRequest !== servedRequest && canWrite) {
    setServedRequest(openRequest);
    setIsOpen(true);
  }
  const panel = useRef<HTMLElement>(null);
  const remove = async () => {
    await credentials.remove();
    // The pressed button disappears with the login.
    if (document.activeElement === document.body) panel.current?.focus({ preventScroll: true });
  };

  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-label={t('webCredentials.title')}
      className="vostrel-web-credentials"
    >
      <Title order={4} size="h6">
        {t('webCredentials.title')}
      </Title>
      <Text size="sm" c="dimmed" className="vostrel-web-credentials__notice">
        {t('webCredentials.notice')}
      </Text>
      {errorKey && (
        <Alert color="red" role="alert" className="vostrel-web-credentials__error">
          {t(errorKey)}
        </Alert>
      )}
      {credentials.isLoaded && (
        <Badge
          variant="light"
          color={hasLogin ? 'green' : 'gray'}
          className="vostrel-web-credentials__status"
        >
          {t(hasLogin ? 'webCredentials.registered' : 'webCredentials.empty')}
        </Badge>
      )}
      <div className="vostrel-web-credentials__actions">
        {errorKey && (
          <Button variant="default" size="xs" disabled={!props.enabled || isBusy} onClick={credentials.retry}>
            {t('webCredentials.retry')}
          </Button>
        )}
        <Button variant="default" size="xs" disabled={!canWrite} onClick={() => setIsOpen(true)}>
          {t('webCredentials.manage')}
        </Button>
        {hasLogin && (
          <Button variant="subtle" color="red" size="xs" disabled={!canWrite} onClick={() => void remove()}>
            {t('webCredentials.remove')}
          </Button>
        )}
      </div>
      <LoginDialog
        opened={isOpen}
        onClose={() => setIsOpen(false)}
        credentials={credentials}
        environment={props.environment}
      />
    </section>
  );
}
