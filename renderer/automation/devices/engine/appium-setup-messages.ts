import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { AppiumSetupCode } from '../../../../shared/contracts/devices/appium-setup.ts';

/** Why the automation engine is not ready, and what helps. */
export const APPIUM_SETUP_MESSAGE_KEYS: Record<AppiumSetupCode, MessageKey> = {
  INSTALL_REQUIRED: 'discoveryEngine.help',
  DRIVER_CHECK_FAILED: 'discoveryEngine.driverCheckFailed',
  NODE_REQUIRED: 'discoveryEngine.nodeRequired',
  NPM_REQUIRED: 'discoveryEngine.nodeRequired',
  NODE_UNSUPPORTED: 'discoveryEngine.runtimeUnsupported',
  NPM_UNSUPPORTED: 'discoveryEngine.runtimeUnsupported',
  NETWORK_UNAVAILABLE: 'discoveryEngine.networkFailed',
  PERMISSION_DENIED: 'discoveryEngine.permissionFailed',
  PORT_IN_USE: 'discoveryEngine.portInUse',
  SETUP_TIMEOUT: 'discoveryEngine.timedOut',
  ENGINE_INSTALL_FAILED: 'discoveryEngine.engineFailed',
  DRIVER_INSTALL_FAILED: 'discoveryEngine.driverFailed',
  START_FAILED: 'discoveryEngine.startFailed',
  ENGINE_RESTART_REQUIRED: 'discoveryEngine.restartRequired',
  PLATFORM_UNSUPPORTED: 'discoveryEngine.platformUnsupported',
  BUSY: 'discoveryEngine.busy',
  SESSION_CHANGED: 'discoveryEngine.sessionChanged',
  SETUP_FAILED: 'discoveryEngine.failed',
};
