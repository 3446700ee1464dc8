import { Alert, Button, Group, Text } from '@mantine/core';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { useLeaveForms } from '../../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { DesktopScope } from '../../../core/transport/desktop-scope.ts';
import './mobile-secrets.css';
import { SecretForm } from './secret-form.tsx';
import { SecretNameList } from './secret-name-list.tsx';
import { useMobileSecrets } from './use-mobile-secrets.ts';
import { type SecretWrites, useSecretWrites } from './use-secret-writes.ts';

type Props = {
  scope: DesktopScope & { projectId: string };
  opened: boolean;
  onClose: () => void;
  onSelect: (name: string) => void;
  initialName: string;
  enabled: boolean;
  /** The only name that may be registered. */
  fixedName?: string;
};

/** Registers the values that scenarios type, each under a name. They stay on this computer. */
export function MobileSecretDialog(props: Props) {
  const { scope, opened, enabled, onClose } = props;
  const { t } = useTranslation();
  const { serverUrl, userId, projectId } = scope;
  const { names, refresh } = useMobileSecrets(scope, opened && enabled);
  const writes = useSecretWrites({ serverUrl, userId, projectId }, refresh);
  return (
    <FormDialog
      className="vostrel-desktop-mobile-secrets"
      opened={opened}
      onClose={onClose}
      isBusy={writes.isRegistering || writes.removing !== undefined}
      title={t('desktopSecrets.title')}
    >
      <MobileSecrets {...props} names={names} writes={writes} />
    </FormDialog>
  );
}

type ContentProps = Props & { names: ReturnType<typeof useMobileSecrets>['names']; writes: SecretWrites };

/** Mounted anew with each opening of the dialog, so that nothing typed remains. */
function MobileSecrets({ enabled, fixedName, initialName, names, writes, onSelect, onClose }: ContentProps) {
  const { t, language } = useTranslation();
  const leaveForm = useLeaveForms();
  const isBusy = writes.isRegistering || writes.removing !== undefined;
  return (
    <div className="vostrel-desktop-mobile-secrets__content">
      <Text size="sm">{t('desktopSecrets.notice')}</Text>
      {!enabled && <Alert color="yellow">{t('desktopSecrets.requireWrite')}</Alert>}
      {Boolean(writes.failure) && (
        <Alert color="red" role="alert">
          {describeApiError(writes.failure, language).message}
        </Alert>
      )}
      <SecretForm
        key={JSON.stringify([fixedName, initialName])}
        fixedName={fixedName}
        initialName={initialName}
        enabled={enabled}
        writes={writes}
      />
      <SecretNameList
        names={names}
        fixedName={fixedName}
        enabled={enabled}
        writes={writes}
        onSelect={onSelect}
      />
      <Group justify="flex-end">
        <Button variant="default" disabled={isBusy} onClick={() => leaveForm(onClose)}>
          {t('common.close')}
        </Button>
      </Group>
    </div>
  );
}
