import { Button, CloseButton } from '@mantine/core';
import type { VirtualDeviceSetupState } from '../../../../shared/contracts/devices/virtual-device-setup.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { hasProgress } from './install-phase.ts';
import { InstallProgress } from './install-progress.tsx';

type Props = {
  state: VirtualDeviceSetupState;
  onOpen: () => void;
  /** Absent while the installation runs. */
  onDismiss?: () => void;
};

/** The bar at the foot of the window, from the start of an installation on. */
export function InstallStatusBar({ state: { phase, progress }, onOpen, onDismiss }: Props) {
  const { t } = useTranslation();
  return (
    <footer className="vostrel-desktop-device-install__status">
      <Button
        variant="subtle"
        color={phase === 'FAILED' ? 'red' : undefined}
        size="compact-xs"
        onClick={onOpen}
      >
        {t('deviceInstall.title')} · {t(`deviceInstall.${phase}`)}
      </Button>
      {hasProgress(phase) && (
        <InstallProgress progress={progress} className="vostrel-desktop-device-install__status-progress" />
      )}
      {onDismiss && <CloseButton size="sm" ml="auto" aria-label={t('common.close')} onClick={onDismiss} />}
    </footer>
  );
}
