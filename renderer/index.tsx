import { MantineProvider } from '@mantine/core';
import '@mantine/core/styles.layer.css';
import '@mantine/notifications/styles.layer.css';
import { createRoot } from 'react-dom/client';
import { loadCatalog } from './core/language/dictionaries.ts';
import { LanguageProvider } from './core/language/language-provider.tsx';
import { getStoredLanguage } from './core/language/stored-language.ts';
import { askEarly } from './core/session/page-session-keeper.ts';
import { DesktopRoot } from './shell/desktop-root.tsx';
import './core/theme/page.css';
import { mainWindowTheme } from './core/theme/main-window-theme.ts';
import { resolveCssVariables } from './core/theme/theme.ts';

/** Shows the application. */
async function bootstrapRenderer(): Promise<void> {
  const root = document.getElementById('root');
  if (!root) return;
  askEarly();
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
