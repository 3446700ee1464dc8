import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { keyboardUser } from '../harness/keyboard-user.ts';
import { startApplication } from '../harness/start-application.ts';

test('by keyboard alone, designs are passed, renamed, given a tag, filtered by it and deleted', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  service.control.records.tags.add({
    projectId: 'prj_dalmuri',
    createdById: 'usr_seoyeon',
    name: 'release',
  });
  const user = await keyboardUser(page);
  await shellOf(page).tab('Workspace').and(page.locator(':enabled')).press('Enter');
  await page.locator('.vostrel-design-node__frame').first().waitFor();

  await user.tabTo(/^link "Skip the designs/);
  await user.press('Enter');
  await user.isAt(/^region "Test cases"/);
  await user.tabTo(/^button "Choose the night"/, 'Shift+Tab');

  await user.tabTo(/"Edit the title of Choose the night"/);
  await user.press('Enter');
  await user.isAt(/^textbox/);
  await page.keyboard.type('Pick a night');
  await user.press('Enter');
  await user.isAt(/"Edit the title of Pick a night"/);
  await user.hears(/saved successfully/);

  await user.tabTo(/"Open design menu: Pick a night"/);
  await user.press('Enter');
  await user.isInMenu();
  await user.press('ArrowDown');
  await user.isAt(/"Edit tags"/);
  await user.press('ArrowRight');
  await user.isAt(/"Open tag editor"/);
  await user.press('End');
  await user.isAt(/^menuitemcheckbox "release"/);
  await user.press('Enter');
  await user.hears(/Tag applied/);
  await user.press('Escape');
  await user.isAt(/"Edit tags"/);
  await user.press('Escape');
  await user.isAt(/"Open design menu: Pick a night"/);

  await user.tabTo(/^button "Tag filter"/, 'Shift+Tab');
  await user.press('Enter');
  await user.isAt(/^textbox/);
  await page.keyboard.type('release');
  service.control.delay('GET /api/projects/:projectId/mapping-snapshot', 1000);
  await user.press('Enter');
  expect(await user.hears(/Designs: 1/)).toEqual(['Designs: 1']);
  await user.press('Escape');
  await user.isAt(/^button "Tag filter"/);

  await user.tabTo(/^button "Pick a night"/);
  await user.press('Shift+F10');
  await user.isInMenu();
  await user.press('ArrowDown', 'ArrowUp');
  await user.isAt(/"Delete design"/);
  await user.press('Enter');
  await user.isAt(/^button "Cancel"/);
  await user.tabTo(/^radio/, 'Shift+Tab');
  await user.press('ArrowDown', 'ArrowDown');
  await user.isAt(/^radio "Delete the designs entirely" \[checked\]/);
  await user.tabTo(/^button "Delete"/);
  await user.press('Enter');
  await user.hears(/No design has any of these tags/);
  await user.isAt(/^button "Add design"/);
});
