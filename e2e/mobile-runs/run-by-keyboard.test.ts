import { expect, test } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { allowWorkByKeyboard } from '../devices/device-work.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('a scenario is run on a phone by keyboard alone, and its verdict is heard once', async () => {
  const { page } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const user = await keyboardUser(page);
  await user.tabTo(/^tab "Settings"/, 'Shift+Tab');
  await user.press('Enter');
  await page.getByRole('tab', { name: 'General' }).waitFor();
  await user.tabTo(/^tab "General"/);
  await user.press('ArrowDown', 'ArrowDown');
  await page.getByRole('button', { name: 'Device & app tools' }).waitFor();
  await user.tabTo(/"Device & app tools"/);
  await user.press('Enter');
  await user.isAt(/^button "Close"/);
  await user.tabTo(/"Run automation scenarios"/);
  await user.press('Enter');
  await user.isAt(/^heading "Mobile test run"/);

  const choices = {
    'Test case': /^A night from Seoul begins/,
    App: /Android/,
    'Scenario version': /^v1/,
  };
  for (const [field, option] of Object.entries(choices)) {
    await user.tabTo(new RegExp(`^combobox "${field}`));
    await user.choose(option);
  }
  const queue = page.getByRole('button', { name: 'Queue device run' });
  await expect.poll(() => queue.getAttribute('aria-disabled')).not.toBe('true');
  await user.tabTo(/"Queue device run"/);
  await allowWorkByKeyboard(page);

  const heard = await user.hears(/^Completed, Failed$/);
  expect(heard.filter((text) => text.includes('Failed'))).toHaveLength(1);
  await user.isAt(/^article "A night from Seoul begins/);
});
