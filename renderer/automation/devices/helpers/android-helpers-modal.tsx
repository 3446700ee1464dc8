/*
 * Joins a query for the helper apps on a device with a mutation that cleans them up, in one
 * dialog. The query fills the list; the mutation's result goes to the outcome section, and its
 * success makes the query read the device again. The buttons are locked against each other, so
 * that from here a clean-up and a refresh don't overlap.
 */
import { Alert, Button, Group, Loader, Stack, Text } from '@mantine/core';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { AndroidHelpersUnavailableError } from '../../../core/data/computer/android-helpers-bridge.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './android-helpers.css';
import { CleanupOutcome } from './cleanup-outcome.tsx';
import { HelperList } from './helper-list.tsx';
import { useAndroidHelperCleanup, useAndroidHelpers } from './use-android-helpers.ts';

type Props = {
  opened: boolean;
  device: DeviceInfo;
  /** Off while the device cannot be asked. */
  enabled: boolean;
  onClose: () => void;
};

/** Shows what automation left on an Android device, and undoes what can be undone. */
export function AndroidHelpersModal({ opened, device, enabled, onClose }: Props) {
  const { t, language } = useTranslation();
  // Runs only while the dialog is open and the device can be asked. As the data is stale at once,
  // each opening reads the device anew.
  const helpers = useAndroidHelpers(device.deviceId, enabled && opened);
  // Stays pending until the list has been read again, because its success handler waits for that.
  // A refusal also arrives as a result and not as an error, so the list is refreshed then too.
  const cleanup = useAndroidHelperCleanup(device.deviceId);
  // Picks the text that asks for an update; every other error gets the general one.
  const isOutdated = helpers.error instanceof AndroidHelpersUnavailableError && helpers.error.unsupported;

  // Loader, error and list also check `enabled`, since the query can still hold an earlier result
  // after the device has become unavailable. The outcome of a clean-up stays visible in that case.
  return (
    <AppModal opened={opened} onClose={onClose} title={t('androidHelpers.title')} size="lg">
      <Stack gap="sm">
        <Text fw={700}>{device.model ?? device.deviceId}</Text>
        <Text size="sm">{t('androidHelpers.description')}</Text>
        {!enabled && <Alert color="yellow">{t('androidHelpers.failed')}</Alert>}
        {enabled && helpers.isLoading && <Loader size="sm" aria-label={t('common.loading')} />}
        {enabled && helpers.isError && (
          <Alert color="yellow" role="alert">
            {t(isOutdated ? 'androidHelpers.updateRequired' : 'androidHelpers.failed')}
          </Alert>
        )}
        {enabled && helpers.isSuccess && <HelperList helpers={helpers.data.helpers} />}
        <Text size="sm">{t('androidHelpers.cleanupDescription')}</Text>
        <CleanupOutcome hasEnded={cleanup.isError || cleanup.isSuccess} result={cleanup.data} />
        <Group gap="xs" justify="flex-end">
          <Button
            variant="light"
            loading={cleanup.isPending}
            disabled={!enabled || helpers.isFetching}
            onClick={() => cleanup.mutate(language)}
          >
            {t('androidHelpers.cleanup')}
          </Button>
          <Button
            variant="default"
            disabled={!enabled || helpers.isFetching || cleanup.isPending}
            onClick={() => void helpers.refetch()}
          >
            {t('deviceConnection.refresh')}
          </Button>
          <Button variant="default" onClick={onClose}>
            {t('common.close')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
