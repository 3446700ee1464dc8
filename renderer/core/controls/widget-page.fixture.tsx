import { MantineProvider } from '@mantine/core';
import { cleanup, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { onTestFinished, vi } from 'vitest';
import { LanguageProvider } from '../language/language-provider.tsx';
import { theme } from '../theme/theme.ts';

/** Shows widgets in Korean, with what the widget kit needs of a browser and the test's page lacks. */
export function showWidgets(content: ReactNode) {
  class ResizeObserver {
    observe() {}
    unobserve() {}
    disconnect() {}
  }
  vi.stubGlobal('ResizeObserver', ResizeObserver);
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  onTestFinished(cleanup);
  return render(content, {
    wrapper: ({ children }) => (
      <MantineProvider env="test" theme={theme}>
        <LanguageProvider initialLanguage="ko">{children}</LanguageProvider>
      </MantineProvider>
    ),
  });
}
