import { expect, test, vi } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test('by keyboard alone, selected designs get a tag, and a filter that hides every design is left again', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { records } = service.control;
  const project = { projectId: 'prj_dalmuri', createdById: 'usr_seoyeon' };
  const { id: tagId } = records.tags.add({ ...project, name: 'release' });
  records.tags.add({ ...project, name: 'nowhere' });
  const { tab, button } = shellOf(page);
  await tab('Workspace').click();

  const design = (title: string) => page.locator(`.vostrel-design-node__frame[title="${title}"]`);
  await design('Choose the night').press('Enter');
  await design('Departures').press('Enter');
  await page.getByText('2 selected').waitFor();
  await design('Departures').press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Edit tags' }).press('ArrowRight');
  // The list takes the focus a moment after it shows.
  await page.locator('[role=menuitem]:focus', { hasText: 'Open tag editor' }).waitFor();
  await page.getByRole('menuitemcheckbox', { name: 'release' }).press('Enter');
  await page.getByText('Applied tag to 2 designs.').waitFor();
  expect(records.designTags.where({ tagId }).count()).toBe(2);
  // One for the list of tags, one for the menu.
  await page.keyboard.press('Escape');
  await page.getByRole('menuitemcheckbox').first().waitFor({ state: 'hidden' });
  await page.keyboard.press('Escape');
  await page.getByRole('menu').waitFor({ state: 'hidden' });
  await vi.waitFor(async () =>
    expect(await design('Departures').evaluate((frame) => frame === document.activeElement)).toBe(true),
  );

  // The menu deletes the design that it was opened for, whatever else is selected.
  await design('Departures').press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
  await page.getByText('delete the 1 selected Designs').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });

  await button('Tag filter').press('Enter');
  await page.getByRole('button', { name: 'nowhere' }).first().press('Enter');
  await page.keyboard.press('Escape');
  await page.getByText('No design has any of these tags').waitFor();
  await button('Clear all tag filters').press('Enter');
  await design('Departures').waitFor();
  expect(await button('Tag filter').evaluate((opener) => opener === document.activeElement)).toBe(true);

  await design('Departures').press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
  await page.getByRole('dialog').getByRole('radio').last().press('Space');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).press('Enter');
  await page.locator('.vostrel-design-node__frame:focus[title="Choose your beds"]').waitFor();
});
