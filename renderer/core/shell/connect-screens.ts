import { setUploadHandler } from '../data/files/file-uploads.ts';
import { setServerOriginResolver } from '../data/public-url.ts';
import { desktopUploadFile } from '../native-ports/desktop-upload-file.ts';
import { registerWebRunPorts } from '../native-ports/register-web-run-ports.ts';
import { requireBridge } from '../native-ports/require-bridge.ts';
import { configureApiClient } from '../transport/api-client.ts';
import { desktopBridgeAdapter } from '../transport/desktop-bridge-adapter.ts';
import { announceSessionExpired } from '../transport/session-expired-event.ts';

/** Gives the screens their ways to the main process and, through it, to the service. */
export function connectScreens(): void {
  setUploadHandler(desktopUploadFile);
  registerWebRunPorts();
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: announceSessionExpired });
  setServerOriginResolver(async () => requireBridge().getServerUrl());
}
