import { configureApiClient } from '../core/transport/api-client.ts';
import { desktopBridgeAdapter } from '../core/transport/desktop-bridge-adapter.ts';
import { announceSessionExpired } from '../core/transport/session-expired-event.ts';

/** Gives the screens their way to the service, which leads through the main process. */
export function connectScreens(): void {
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: announceSessionExpired });
}
