import { expect, test } from 'vitest';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('by keyboard alone a person signs in, goes from screen to screen and hears where they are', async () => {
  const { page, desktop, service } = await startApplication();
  await desktop.setSystemBrowser({ person: 'seoyeon' });
  const user = await keyboardUser(page);
  await user.isAt(/^button "Sign in"/);
  await user.press('Enter');
  await user.isAt(/^heading "Workspace"/);

  /** Everything that is read out until this is, which is said once. */
  const hearsOnce = async (text: string) => {
    const news = await user.hears(new RegExp(text));
    expect(news.filter((said) => said.includes(text))).toHaveLength(1);
  };

  // Whoever walks along the projects or the tabs goes on from there.
  await user.tabTo(/^button ".*Dalmuri .*Ctrl/, 'Shift+Tab');
  await user.press('ArrowDown', 'Enter');
  await hearsOnce('Harbour Desk');
  await user.isAt(/^button ".*Harbour Desk/);
  await user.tabTo(/^tab "Workspace"/);
  for (const name of ['Test cases', 'Milestones', 'Snapshots']) {
    await user.press('ArrowDown', 'Enter');
    await hearsOnce(name);
    await user.isAt(new RegExp(`^tab "${name}" \\[selected\\]`));
  }

  await user.tabTo(/^tab "Settings"/);
  await user.press('Enter');
  await hearsOnce('Settings');
  await user.press('ArrowUp', 'Enter');
  await hearsOnce('Snapshots');

  await user.tabTo(/^button "Project settings"/, 'Shift+Tab');
  await user.press('Enter');
  await user.isAt(/^heading "Project settings"/);
  await user.tabTo(/^tab "General"/);
  await user.press('End');
  while (!/Data management/.test(await user.place())) await user.press('ArrowUp');

  service.control.fail('GET /api/projects/:projectId/export', 503);
  await user.tabTo(/^button "Excel/);
  await user.press('Enter');
  const failure = page.getByRole('dialog', { name: "We couldn't complete that request" });
  await failure.waitFor();
  await user.tabTo(/^button "Got it"/);
  await user.press('Enter');
  await user.isAt(/^button "Excel/);
});
