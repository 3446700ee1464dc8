import { MantineProvider } from '@mantine/core';
import '@mantine/core/styles.layer.css';
import '@mantine/notifications/styles.layer.css';
import { createRoot } from 'react-dom/client';
import { setUploadHandler } from './core/data/file-uploads.ts';
import { setServerOriginResolver } from './core/data/public-url.ts';
import { loadCatalog } from './core/language/dictionaries.ts';
import { LanguageProvider } from './core/language/language-provider.tsx';
import { getStoredLanguage } from './core/language/stored-language.ts';
import { desktopUploadFile } from './core/native-ports/desktop-upload-file.ts';
import { registerWebRunPorts } from './core/native-ports/register-web-run-ports.ts';
import { requireBridge } from './core/native-ports/within-session.ts';
import { DesktopRoot } from './core/shell/desktop-root.tsx';
import './core/theme/page.css';
import { mainWindowTheme } from './core/theme/main-window-theme.ts';
import { resolveCssVariables } from './core/theme/theme.ts';
import { configureApiClient } from './core/transport/api-client.ts';
import { desktopBridgeAdapter } from './core/transport/desktop-bridge-adapter.ts';
import { announceSessionExpired } from './core/transport/session-expired-event.ts';

/** Connects the page to its native side and shows the application. */
async function bootstrapRenderer(): Promise<void> {
  setUploadHandler(desktopUploadFile);
  registerWebRunPorts();
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: announceSessionExpired });
  setServerOriginResolver(async () => requireBridge().getServerUrl());

  const root = document.getElementById('root');
  if (!root) return;
  // Read from disk, so nobody sees the first screen flash by in Korean; a failed load leaves the page Korean.
  await loadCatalog(getStoredLanguage()).catch(() => {});
  createRoot(root).render(
    <MantineProvider
      theme={mainWindowTheme}
      cssVariablesResolver={resolveCssVariables}
      defaultColorScheme="auto"
    >
      <LanguageProvider>
        <DesktopRoot />
      </LanguageProvider>
    </MantineProvider>,
  );
}

void bootstrapRenderer();
