import { createContext, useContext } from 'react';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';

/** The installation of a virtual device, which goes on while the user changes screens. */
export type DeviceInstall = {
  active: boolean;
  /** A command to the installation is under way. */
  pending: boolean;
  /** Shows the installation and starts one for the platform, unless one is active. */
  open: (platform: MobilePlatform) => void;
};

export const DeviceInstallContext = createContext<DeviceInstall | null>(null);

/** Null where nothing can be installed. */
export const useDeviceInstall = () => useContext(DeviceInstallContext);
