import { expect, test } from 'vitest';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('members are added, given a role, removed and invited by keyboard alone', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { users, members } = service.control.records;
  for (const name of ['Ada', 'Ben', 'Cleo']) {
    const { id } = users.add({ name, email: `${name.toLowerCase()}@dalmuri.example`, profileImageUrl: null });
    if (name !== 'Cleo') members.add({ projectId: 'prj_dalmuri', userId: id, role: 'VIEWER' });
  }
  const user = await keyboardUser(page);
  await page.getByRole('button', { name: 'Project settings' }).focus();
  await user.press('Enter');
  await page.getByRole('tab', { name: 'General' }).waitFor();
  await user.tabTo(/^textbox "Web URL"/);
  await page.keyboard.type('https://night.example');
  await user.tabTo(/^button "Save"/);
  await user.press('Enter');
  await user.hears(/^Saved: Execution targets/);
  await user.isAt(/^button "Save" \[disabled\]/);

  await user.tabTo(/^tab "General"/, 'Shift+Tab');
  await user.press('ArrowDown');
  await user.tabTo(/^textbox "Email/);
  await page.keyboard.type('cleo@dalmuri.example');
  await user.press('Enter');
  await user.hears(/Project member added/);
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).waitFor();

  await user.tabTo(/"Role: Ada"/);
  await user.choose('Editor');
  await user.hears(/Member role changed/);
  await user.isAt(/"Role: Ada"/);
  await user.tabTo(/"Actions: Ada"/);
  await user.press('Enter');
  await user.isInMenu();
  await user.press('ArrowDown');
  await user.isAt(/menuitem "Remove member: Ada"/);
  await user.press('Enter');
  await user.isAt(/button "Cancel"/);
  await user.tabTo(/button "Remove member"/);
  await user.press('Enter');
  await user.hears(/removed/);
  await user.isAt(/"Actions: Ben"/);

  await user.tabTo(/^tab "Settings"/, 'Shift+Tab');
  await user.press('Enter');
  await page.getByRole('tab', { name: 'Account' }).waitFor();
  await user.tabTo(/^tab "General"/);
  await user.press('ArrowDown');
  await user.tabTo(/^textbox "Email/);
  await page.keyboard.type('guest@dalmuri.example');
  await user.press('Enter');
  await user.hears(/Invitation/);
  await user.tabTo(/"Cancel invitation: guest@/);
  for (const [name, next] of [
    ['guest', /"Cancel invitation: minjun/],
    ['minjun', /^textbox "Email/],
  ] as const) {
    await user.press('Enter');
    await page.getByRole('dialog').getByText(name).waitFor();
    await user.tabTo(/button "Cancel invitation"/);
    await user.press('Enter');
    const heard = await user.hears(/cancel/i);
    expect(heard).toHaveLength(1);
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await user.isAt(next);
  }
});
