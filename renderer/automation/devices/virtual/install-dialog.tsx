import { Alert, Button, Group, Stack, Text } from '@mantine/core';
import type {
  VirtualDeviceSetupRequest,
  VirtualDeviceSetupState,
} from '../../../../shared/contracts/devices/virtual-device-setup.ts';
import { AppModal } from '../../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { InstallLicense } from './install-license.tsx';
import { hasProgress, isInstalling } from './install-phase.ts';
import { InstallProgress } from './install-progress.tsx';

type Props = {
  opened: boolean;
  onClose: () => void;
  /** Absent until the main process has reported on this installation. */
  state: VirtualDeviceSetupState | undefined;
  pending: boolean;
  /** The last command to the installation was refused. */
  hasFailed: boolean;
  onCommand: (command: VirtualDeviceSetupRequest) => void;
};

/** Leads through the installation of a virtual device. Closing it leaves the installation running. */
export function InstallDialog({ opened, onClose, state, pending, hasFailed, onCommand }: Props) {
  const { t } = useTranslation();
  const phase = state?.phase ?? 'PREPARING';
  return (
    <AppModal opened={opened} onClose={onClose} title={t('deviceInstall.title')} size="lg">
      <Stack gap="md">
        <Text component="output">{t(`deviceInstall.${phase}`)}</Text>
        {hasProgress(phase) && (
          <InstallProgress
            progress={state?.progress ?? null}
            className="vostrel-desktop-device-install__progress"
          />
        )}
        {phase === 'LICENSE' && (
          <InstallLicense
            text={state?.license ?? null}
            disabled={pending || !state?.licenseId}
            onAnswer={(accepted) =>
              state?.licenseId && onCommand({ action: 'license', licenseId: state.licenseId, accepted })
            }
          />
        )}
        {(hasFailed || phase === 'FAILED') && (
          <Alert color="red" role="alert">
            {t(`deviceInstall.${state?.error ?? 'INSTALL_FAILED'}`)}
          </Alert>
        )}
        <Group gap="xs" justify="flex-end">
          {isInstalling(phase) && (
            <Button variant="subtle" color="red" onClick={() => onCommand({ action: 'cancel' })}>
              {t('deviceInstall.cancel')}
            </Button>
          )}
          <Button variant="default" onClick={onClose}>
            {t('deviceInstall.minimize')}
          </Button>
        </Group>
      </Stack>
    </AppModal>
  );
}
