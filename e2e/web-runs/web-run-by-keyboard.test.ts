/*
 * Goes from the tabs to the end of a web run with key presses alone. Each stage first waits for
 * its control to be drawn, because focus can reach only what is already there.
 */
import { expect, test } from 'vitest';
import { allowWorkByKeyboard } from '../devices/device-work.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('a web test is started by keyboard alone, and its end is heard once', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  await page.getByRole('tab', { name: 'Milestones' }).waitFor();
  const user = await keyboardUser(page);
  await user.tabTo(/^tab /, 'Shift+Tab');
  // Arrow keys move within the list of tabs; the loop has no bound but the test's own time limit.
  while (!/^tab "Milestones"/.test(await user.place())) await user.press('ArrowDown');
  await user.press('Enter');
  const way = {
    '2.4': 'link',
    'Lost and found': 'button',
    Staging: 'button',
    'Whoever lost': 'button',
  } as const;
  // Entries come in the order written, which is the way down to the test case.
  for (const [name, role] of Object.entries(way)) {
    await page.getByRole(role, { name }).first().waitFor();
    await user.tabTo(new RegExp(`^${role} "?.*${name}`));
    await user.press('Enter');
  }
  await page.getByRole('button', { name: 'Run with AI' }).waitFor();
  await user.tabTo(/^button "Run with AI"/);
  await user.press('Enter');
  await page.getByText('"schemaVersion": 1').waitFor();
  await user.tabTo(/^checkbox "I reviewed the targets/);
  await user.press('Space');
  await user.tabTo(/^button "Run with AI"/);
  await allowWorkByKeyboard(page);

  await user.isAt(/^heading "View run"/);
  const heard = await user.hears(/^Completed, Passed$/);
  // Counts the matching announcements, so a result spoken twice fails too.
  expect(heard.filter((text) => text.includes('Passed'))).toHaveLength(1);
  await user.isAt(/^heading "View run"/);
});
