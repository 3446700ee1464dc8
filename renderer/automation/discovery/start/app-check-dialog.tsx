/*
 * Tells the user which app is needed on which device, using the device name and the package from
 * the blocked selection. On Android it also offers a button that asks the desktop bridge to open
 * the store on that device. Failures of that request go to `onFailure`, and the dialog stays open
 * until `onClose` is called.
 */
import { Button, Group, Stack, Text } from '@mantine/core';
import type { DiscoverySelection } from '../../../../shared/contracts/discovery/discovery-selection.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { getDesktopBridge } from '../../../core/transport/get-desktop-bridge.ts';

/** An app that could not be explored, and the name of the device. */
export type BlockedApp = { selection: DiscoverySelection; device: string };

type Props = {
  opened: boolean;
  /**
   * While this is undefined, the modal has its title but no content.
   */
  app: BlockedApp | undefined;
  onClose: () => void;
  onFailure: (error: unknown) => void;
};

/** Says that the project's app has to be installed on the device, and leads to it in the store. */
export function AppCheckDialog({ opened, app, onClose, onFailure }: Props) {
  const { t } = useTranslation();
  // Being async, this also turns an error thrown while getting the bridge into a rejection, so the
  // `catch` at the button covers both. The device is addressed by its key, not by the id that the
  // selection holds as well.
  const openStore = async ({ selection }: BlockedApp) =>
    getDesktopBridge().openAppStore({
      deviceId: selection.deviceKeySnapshot,
      app: selection.packageSnapshot,
    });
  return (
    <AppModal opened={opened} onClose={onClose} title={t('appDiscovery.ui.appCheckTitle')}>
      {app && (
        <Stack gap="sm">
          <Text size="sm">{t('appDiscovery.ui.appCheckDescription')}</Text>
          <div className="vostrel-app-discovery-panel__facts">
            <Text size="sm">{t('appDiscovery.ui.appCheckDevice', { device: app.device })}</Text>
            <Text size="sm">
              {t('appDiscovery.ui.appCheckIdentifier', { app: app.selection.packageSnapshot })}
            </Text>
          </div>
          <Text size="sm">{t('appDiscovery.ui.appCheckHelp')}</Text>
          <Group gap="xs" justify="flex-end">
            {app.selection.platform === 'ANDROID' && (
              <Button onClick={() => openStore(app).catch(onFailure)}>
                {t('appDiscovery.ui.openStore')}
              </Button>
            )}
            <Button variant="default" data-autofocus onClick={onClose}>
              {t('common.close')}
            </Button>
          </Group>
        </Stack>
      )}
    </AppModal>
  );
}
