import { desktopUploadFile } from '../core/data/files/desktop-upload-file.ts';
import { setUploadHandler } from '../core/data/files/file-uploads.ts';
import { setServerOriginResolver } from '../core/data/public-url.ts';

import { configureApiClient } from '../core/transport/api-client.ts';
import { getDesktopBridge } from '../core/transport/desktop-bridge.ts';
import { desktopBridgeAdapter } from '../core/transport/desktop-bridge-adapter.ts';
import { announceSessionExpired } from '../core/transport/session-expired-event.ts';

/** Gives the screens their ways to the main process and, through it, to the service. */
export function connectScreens(): void {
  setUploadHandler(desktopUploadFile);
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: announceSessionExpired });
  setServerOriginResolver(() => getDesktopBridge().getServerUrl());
}
