import { type ReactNode, useCallback, useMemo, useState } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import './device-install.css';
import { InstallDialog } from './install-dialog.tsx';
import { isInstalling } from './install-phase.ts';
import { InstallStatusBar } from './install-status-bar.tsx';
import { DeviceInstallContext } from './use-device-install.ts';
import { useVirtualDevices } from './use-virtual-devices.ts';

type Props = { children: ReactNode };

/** Shows the installation of a virtual device on every screen. */
export function DeviceInstallProvider({ children }: Props) {
  const { installation, setup } = useVirtualDevices(true);
  const [isOpen, setIsOpen] = useState(false);
  const { mutate, isPending, isError, variables } = setup;
  const state = installation.data;
  const active = state !== undefined && isInstalling(state.phase);
  /** The user has read how the last installation ended. */
  const [isDismissed, setIsDismissed] = useState(false);
  if (active && isDismissed) setIsDismissed(false);
  // While a new installation is being started, the state is still that of the last one.
  const isStarting = isPending && variables.action === 'start';

  const open = useCallback(
    (platform: MobilePlatform) => {
      setIsOpen(true);
      if (!active && !isPending) mutate({ action: 'start', platform });
    },
    [active, isPending, mutate],
  );
  const install = useMemo(() => ({ active, pending: isPending, open }), [active, isPending, open]);

  return (
    <DeviceInstallContext value={install}>
      {children}
      {state && state.phase !== 'IDLE' && !isDismissed && (
        <InstallStatusBar
          state={state}
          onOpen={() => setIsOpen(true)}
          onDismiss={active ? undefined : () => setIsDismissed(true)}
        />
      )}
      <InstallDialog
        opened={isOpen}
        onClose={() => setIsOpen(false)}
        state={isStarting ? undefined : state}
        pending={isPending}
        hasFailed={isError}
        onCommand={mutate}
      />
    </DeviceInstallContext>
  );
}
