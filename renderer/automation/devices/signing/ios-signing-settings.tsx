/*
 * Shows the signing section of the settings, with a form on a Mac and just an explanation
 * elsewhere. The inner component loads the stored settings while online and connects the form to
 * the save and remove mutations. Loading, failure and offline notes stand above the form, which
 * appears once an answer is there.
 */
import { Alert, Button, Loader, Text } from '@mantine/core';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { SettingsSection } from '../../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { hostRuns } from '../host-runs.ts';
import { IosSigningForm } from './ios-signing-form.tsx';
import { useIosSigning } from './use-ios-signing.ts';

/** How the test app is signed for this account's iPhones. It is stored on this computer only. */
export function IosSigningSettings() {
  const { t } = useTranslation();
  // The form is a component of its own so that its query and mutations are not even set up on
  // other computers.
  const isMac = hostRuns('ios');
  return (
    <SettingsSection
      title={t('desktopIosSigning.title')}
      description={t(isMac ? 'desktopIosSigning.description' : 'realDeviceGuide.ios.unsupported')}
    >
      {isMac && <MacSigningSettings />}
    </SettingsSection>
  );
}

function MacSigningSettings() {
  const isOnline = useOnlineStatus();
  const { t, language } = useTranslation();
  // Being online is passed on to the hook, and the loader and the error are shown only then.
  const { query, save, remove } = useIosSigning(isOnline);
  // The form waits for data that is not undefined, rather than for a truthy value: null is an
  // answer too, meaning that nothing is stored, and must show the empty form. The check does not
  // ask for a connection, so data already loaded keeps the form in place beside the offline note.
  // During a retry the button shows `isFetching`, as `isLoading` covers the first load.
  return (
    <>
      <Text size="sm">{t('desktopIosSigning.help')}</Text>
      {!isOnline && (
        <Text size="sm" c="dimmed">
          {t('desktopIosSigning.offline')}
        </Text>
      )}
      {isOnline && query.isLoading && <Loader size="sm" aria-label={t('common.loading')} />}
      {isOnline && query.isError && (
        <Alert color="yellow">
          <Text size="sm">{describeApiError(query.error, language).message}</Text>
          <Button
            variant="default"
            size="xs"
            mt="xs"
            loading={query.isFetching}
            onClick={() => void query.refetch()}
          >
            {t('common.retry')}
          </Button>
        </Alert>
      )}
      {query.data !== undefined && (
        <IosSigningForm
          initial={query.data}
          saving={save.isPending}
          removing={remove.isPending}
          onSave={save.mutate}
          onRemove={() => remove.mutate()}
        />
      )}
    </>
  );
}
