import { expect, test } from 'vitest';
import { expectQuestions, shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test('a pasted list becomes rules in groups, is sorted by keyboard and survives a refused save and a colleague', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const node = page.locator('.react-flow__node').filter({ hasText: 'Departures' });
  await node.getByRole('button', { name: 'View details' }).press('Enter');
  await button('Add planning document').press('Enter');

  const dialog = page.getByRole('dialog', { name: 'New planning documents' });
  const text = dialog.getByLabel('Import text');
  await text.fill('Typed before');
  await page.evaluate(() =>
    navigator.clipboard.writeText('Seats are numbered\n# Refunds\nPaid in three days'),
  );
  await button('Load from clipboard').press('Enter');
  await expect.poll(() => text.inputValue()).toContain('# Refunds');
  await text.press('Control+z');
  expect(await text.inputValue()).toBe('Typed before');
  await text.press('Control+Shift+z');
  await button('Convert to planning documents').press('Enter');
  await page.keyboard.type('Beds can be held');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');

  const loose = dialog.getByRole('region', { name: 'No group' }).getByRole('listitem');
  await expect.poll(() => loose.allInnerTexts()).toEqual(['Seats are numbered', 'Beds can be held']);
  await loose.first().getByRole('button', { name: 'Drag to reorder: Seats' }).press('Space');
  await dialog.locator('[data-dragging]').waitFor();
  await page.keyboard.press('ArrowDown');
  // The other one makes room.
  await dialog.locator('.vostrel-rule-editor__item[style*="translate3d(0px, -"]').waitFor();
  await dialog.getByText('Move to: No group (2)').waitFor();
  await page.keyboard.press('Space');
  await expect.poll(() => loose.allInnerTexts()).toEqual(['Beds can be held', 'Seats are numbered']);

  const route = 'POST /api/projects/:projectId/rule-editor-batch';
  control.fail(route, 400, 'api.error.design.inputInvalid', { times: 1 });
  await dialog.getByLabel('Add one at a time').fill('Not added yet');
  await expectQuestions(page, { 'saving the others': () => button('Save all (3)').press('Enter') });
  await dialog.getByLabel('Add one at a time').fill('');
  const { id, projectId, updatedAt } = control.records.designs.where({ title: 'Departures' }).first() ?? {};
  const change = { projectId, title: 'Sailings', expectedUpdatedAt: updatedAt };
  expect((await control.as('haruto', 'PATCH', `/api/designs/${id}`, change)).status).toBe(200);
  await button('Save all (3)').press('Enter');
  await button('Got it').press('Enter');
  await button('Save all (3)').press('Enter');
  await dialog.waitFor({ state: 'hidden' });
  await page.getByText('Paid in three days').waitFor();
  const group = control.records.ruleGroups.where({ title: 'Refunds' }).first();
  const rule = control.records.rules.where({ description: 'Paid in three days' }).first();
  expect(rule?.ruleGroupId).toBe(group?.id);
});

test('a model joins designs once, though its list came late and Enter was pressed twice', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button, tab } = shellOf(page);
  const route = '/api/projects/:projectId/ai-design-connections';
  const heal = control.fail(`GET ${route}`, 400);
  await tab('Workspace').click();
  await button('Add design').press('Enter');
  await page.getByRole('menuitem', { name: 'Connect with AI' }).press('Enter');
  await page.getByText('Could not load the models.').waitFor();
  heal();
  await button('Try again').press('Enter');
  await page.getByRole('button', { name: 'AI model' }).press('Enter');
  await page.keyboard.type('mistral ai');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await button('Continue to confirmation').press('Enter');
  await button('Start connecting').press('Enter');
  await page.keyboard.press('Enter');
  await page.getByText(/added \d+ new connections/).waitFor();
  expect(control.requests(`POST ${route}`)).toHaveLength(1);
  await button('Back to designs').last().press('Enter');
  await expect.poll(() => button('Add design').evaluate((element) => element.matches(':focus'))).toBe(true);
});

test('the plug-in finds the project by a code, and what it sends shows at once', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { figmaPairings, designs } = service.control.records;
  const { button, tab } = shellOf(page);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await tab('Workspace').click();
  await button('Add design').press('Enter');
  await page.getByRole('menuitem', { name: 'Import with the Figma plugin' }).press('Enter');
  await page.keyboard.press('Enter');
  await button('Copy code').click();
  await button('Copied').waitFor();
  await page.getByRole('menu').waitFor({ state: 'detached' });
  const code = await page.evaluate(() => navigator.clipboard.readText());
  const pairing = figmaPairings.where({ code }).first();
  const design = designs.where({ title: 'Departures' }).first();
  if (!pairing || !design) throw new Error('The code on the clipboard belongs to no pairing');

  const { id: _id, ...likeness } = design;
  designs.add({ ...likeness, title: 'From the design tool' });
  const batch = { totalCount: 2, completedCount: 1, failedCount: 0, fileName: 'Ferry', pageName: 'Booking' };
  figmaPairings.change(pairing, { status: 'UPLOADING', batch });
  await page.getByText('1 complete · 0 failed / 2 total').waitFor();
  await page.locator('.react-flow__node').filter({ hasText: 'From the design tool' }).waitFor();
  figmaPairings.change(pairing, { status: 'COMPLETED', batch: { ...batch, completedCount: 2 } });
  await button('View on canvas').press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
});
