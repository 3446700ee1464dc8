/*
 * Drives the multiple platform select as a user would and reads the outcome from its named input
 * and its remove buttons. A small form feeds each change back as the next value, so picks add up.
 * The steps build on each other: the key presses start from the three platforms picked before.
 */
import { fireEvent, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import type { TestPlatform } from '../../data/milestones/milestone-records.ts';
import { showWidgets } from '../widget-page.fixture.tsx';
import { PlatformSelect } from './platform-select.tsx';

function Form({ picked }: { picked: TestPlatform[] }) {
  const [platforms, setPlatforms] = useState(picked);
  return (
    <PlatformSelect
      multiple
      name="platforms"
      value={platforms}
      onChange={setPlatforms}
      disabledPlatforms={['WEB']}
    />
  );
}

test('keeps the order of picking and a platform that may not be changed', () => {
  const { container } = showWidgets(<Form picked={['WEB']} />);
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
  // Three are picked but only two can be removed, as WEB is disabled.
  expect(container.querySelectorAll('.vostrel-shared-platform-select__pill-remove')).toHaveLength(2);

  // More presses than removable pills, so the surplus ones show that WEB stays.
  for (let press = 0; press < 4; press += 1) fireEvent.keyDown(field, { key: 'Backspace' });
  expect(picked()).toBe('WEB');
});
