import { MantineProvider } from '@mantine/core';
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import type { TestPlatform } from '../data/milestone-records.ts';
import { LanguageProvider } from '../language/language-provider.tsx';
import { PlatformSelect } from './platform-select.tsx';

// What the widget kit needs of a browser and the test's page lacks.
beforeAll(() => {
  class ResizeObserver {
    observe() {}
    unobserve() {}
    disconnect() {}
  }
  vi.stubGlobal('ResizeObserver', ResizeObserver);
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
});

function Form({ picked }: { picked: TestPlatform[] }) {
  const [platforms, setPlatforms] = useState(picked);
  return (
    <MantineProvider env="test">
      <LanguageProvider initialLanguage="ko">
        <PlatformSelect
          multiple
          name="platforms"
          value={platforms}
          onChange={setPlatforms}
          disabledPlatforms={['WEB']}
        />
      </LanguageProvider>
    </MantineProvider>
  );
}

test('keeps the order of picking and a platform that may not be changed', () => {
  const { container } = render(<Form picked={['WEB']} />);
  const picked = () => container.querySelector<HTMLInputElement>('input[name=platforms]')?.value;
  const field = screen.getByRole('combobox');
  const choose = (platform: 'web' | 'android' | 'ios') =>
    fireEvent.click(
      screen.getByRole('option', { name: catalogs[`executionTargets.platform.${platform}`].ko }),
    );

  fireEvent.focus(field);
  choose('android');
  choose('ios');
  choose('web');
  expect(picked()).toBe('WEB,ANDROID,IOS');
  expect(container.querySelectorAll('.vostrel-shared-platform-select__pill-remove')).toHaveLength(2);

  for (let press = 0; press < 4; press += 1) fireEvent.keyDown(field, { key: 'Backspace' });
  expect(picked()).toBe('WEB');
});
