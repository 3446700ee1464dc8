/*
 * Walks through the workspace as a user does: selecting a design narrows the tree of test cases to
 * its own, and from there cases and designs are edited, linked and deleted. openWorkspace opens
 * the tab and returns locators for rows and designs, along with a reader of the titles now in the
 * tree. Results are checked in the page and, where designs are deleted, in the service's records
 * too. The service is also made to hold back pictures, to change a design behind the user's back
 * and to refuse the listing.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const snapshotRoute = 'GET /api/projects/:projectId/mapping-snapshot';
const [weekStart, closedDays] = [
  'The calendar starts the week as the region does',
  'Days without a departure cannot be chosen',
];

async function openWorkspace(page: Page) {
  await shellOf(page).tab('Workspace').click();
  const rows = page.getByRole('tree', { name: 'Test Cases' }).locator('[data-testcase-id]');
  return {
    rows,
    row: (title: string) => rows.filter({ hasText: title }),
    design: (title: string) => page.locator(`.vostrel-design-node__frame[title="${title}"]`),
    // Takes the text of the first link in each row, in tree order, and an empty string for a row
    // without one, so that the lists compared below hold bare titles.
    shown: () => rows.evaluateAll((all) => all.map((row) => row.querySelector('a')?.textContent ?? '')),
  };
}

test('a design is selected also while its picture arrives under the pressed button', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  // Holds back every image request until it is resolved, while all other requests go on at once.
  // The placeholder therefore stays until the mouse button is down.
  const pictures = Promise.withResolvers<void>();
  await page.route('**/*', async (route) => {
    if (route.request().resourceType() === 'image') await pictures.promise;
    await route.continue();
  });
  const { design, shown } = await openWorkspace(page);
  const wanted = design('Choose the night');
  const placeholder = wanted.getByText('Design image');
  await placeholder.waitFor();
  await wanted.hover();
  // Press and release are separate steps so that the picture can replace the placeholder in
  // between. A browser sends the click to what the pressed and the released element have in
  // common, so a pressed element that is gone by then can cost the click.
  await page.mouse.down();
  pictures.resolve();
  await placeholder.waitFor({ state: 'detached' });
  await page.mouse.up();
  await expect.poll(shown).toEqual([closedDays, weekStart]);
});

test('a selected design shows its test cases alone, to be added, linked, renamed and deleted', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const { row, design, shown } = await openWorkspace(page);
  const { button } = shellOf(page);
  await design('Choose the night').click();
  await expect.poll(shown).toEqual([closedDays, weekStart]);

  await button('Add test case').first().click();
  // Typed to the page and not into a named field, so the new title field must have taken the focus
  // by itself.
  await page.keyboard.type('Leap days can be chosen');
  await page.keyboard.press('Enter');
  // Polled until the row also carries its number, TC and six digits, as in TC000021.
  await expect.poll(() => row('Leap days').innerText()).toMatch(/TC\d{6}/);

  await button('Add section').first().click();
  await page.getByRole('dialog').getByRole('textbox').fill('Leap years');
  await page.keyboard.press('Enter');
  await page.getByRole('treeitem', { name: 'Leap years' }).first().waitFor();

  const linked = 'Sorting by price keeps full departures at the end';
  await button('Link existing test case').click();
  await page.getByRole('combobox', { name: 'Test case' }).fill('Sorting by price');
  await page.getByRole('option', { name: linked }).click();
  await button('Link').click();
  await row(linked).waitFor();

  await row(weekStart).focus();
  await page.keyboard.press('F2');
  await page.getByRole('textbox', { name: /^Edit the title/ }).fill('Weeks start on Monday');
  await page.keyboard.press('Enter');
  await row('Weeks start on Monday').focus();
  await page.keyboard.press('Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await row('Weeks start on Monday').waitFor({ state: 'detached' });
  // Two at the start, one added and one linked make four, and the deletion leaves three. The new
  // section is not a test case row.
  expect(await shown()).toHaveLength(3);

  const search = page.getByPlaceholder('Search test cases');
  // Searches for "Sorting b", the first nine characters of the linked title.
  await search.fill(linked.slice(0, 9));
  await page.getByText('Search covers all test cases in the project').waitFor();
  await search.fill('');
  // The list has changed by now, so it is enough that one of the design's original cases is back.
  await expect.poll(shown).toContain(closedDays);
});

test('designs are chosen, the divider is moved, and images and designs are deleted, never more than was chosen', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { design, shown } = await openWorkspace(page);
  const { button } = shellOf(page);
  await design('Choose the night').press('Enter');
  await expect.poll(shown).toEqual([closedDays, weekStart]);

  const divider = page.getByRole('separator', { name: 'Resize' });
  await divider.press('End');
  await expect.poll(() => divider.getAttribute('aria-valuenow')).toBe('80');
  // One arrow press moves the divider by 5, from 80 to 75.
  await divider.press('ArrowLeft');
  await expect.poll(() => divider.getAttribute('aria-valuenow')).toBe('75');
  await divider.hover();
  await page.mouse.down();
  // Drags to the left edge of the page, yet the value stops at 20, as End stopped it at 80.
  await page.mouse.move(0, 300);
  await page.mouse.up();
  await expect.poll(() => divider.getAttribute('aria-valuenow')).toBe('20');

  // Reads the records at each call, so every check below sees their present state.
  const chosen = () => control.records.designs.where({ title: 'Choose the night' }).all();
  await button('Delete selected designs').press('Enter');
  const dialog = page.getByRole('dialog', { name: 'Delete design' });
  await dialog.getByRole('radio', { name: 'Delete images only' }).press('Space');
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await dialog.waitFor({ state: 'hidden' });
  // Matching against a list of one also proves that the design itself outlived its image.
  expect(chosen()).toMatchObject([{ imageKey: null }]);

  await button('Delete selected designs').press('Enter');
  await dialog.getByRole('radio', { name: 'Delete the designs entirely' }).press('Space');
  // The default keeps an empty result from throwing here. The change below would then not be
  // answered with 200, and the test fails there.
  const [{ id, projectId, updatedAt } = {}] = chosen();
  const change = { projectId, description: 'From another window', expectedUpdatedAt: updatedAt };
  // The design changes while the dialog is already open, so what the user is about to delete is no
  // longer what the page had read.
  expect((await control.as('haruto', 'PATCH', `/api/designs/${id}`, change)).status).toBe(200);

  await dialog.getByRole('button', { name: 'Delete' }).click();
  // The first attempt must end in a notice and leave the design in the records. Only a second
  // press of Delete, after the notice is closed, removes it.
  await button('Got it').press('Enter');
  await button('Got it').waitFor({ state: 'hidden' });
  expect(chosen()).toHaveLength(1);
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await dialog.waitFor({ state: 'hidden' });
  await design('Choose the night').waitFor({ state: 'detached' });
  expect(chosen()).toEqual([]);
});

test('a workspace that is too large to be listed still shows its designs, and can be read again', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  // Makes the route answer 413 until heal is called. That has to happen before "Try again", or the
  // new request would fail as well.
  const heal = service.control.fail(snapshotRoute, 413, 'api.error.workspace.capacity');
  const { rows, design } = await openWorkspace(page);
  await page.getByRole('alert').filter({ hasText: 'Error' }).waitFor();
  await design('Choose the night').waitFor();
  expect(await rows.count()).toBe(0);
  heal();
  await shellOf(page).button('Try again').click();
  await rows.first().waitFor();
});
