import { desktopUploadFile } from '../core/data/files/desktop-upload-file.ts';
import { setUploadHandler } from '../core/data/files/file-uploads.ts';
import { configureApiClient } from '../core/transport/api-client.ts';
import { desktopBridgeAdapter } from '../core/transport/desktop-bridge-adapter.ts';
import { announceSessionExpired } from '../core/transport/session-expired-event.ts';

/** Gives the screens their way to the service, which leads through the main process. */
export function connectScreens(): void {
  setUploadHandler(desktopUploadFile);
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: announceSessionExpired });
}
