import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';

const creation = 'POST /api/projects/:projectId/tags';

test('a tag that is being made joins what is chosen by then, unless it was taken away again', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const countTags = (name: string) => control.records.tags.where({ name }).count();
  await page.getByRole('button', { name: 'Add design' }).first().click();
  await page.getByRole('menuitem', { name: 'Register manually' }).click();
  const field = page.getByRole('combobox', { name: 'Tags' });
  const pills = page.locator('.mantine-MultiSelect-pill');
  const make = async (name: string) => {
    const gate = Promise.withResolvers<void>();
    control.delay(creation, gate.promise, { times: 1 });
    await field.pressSequentially(name);
    await page.getByRole('option', { name: `Add “${name}”` }).waitFor();
    await field.press('Enter');
    await field.press('Enter');
    await expect.poll(() => pills.allInnerTexts()).toContain(name);
    return gate.resolve;
  };

  const finish = await make('login');
  await field.pressSequentially('book');
  await field.press('Enter');
  finish();
  await expect.poll(() => pills.allInnerTexts()).toEqual(['booking', 'login']);
  expect(countTags('login')).toBe(1);

  const finishOther = await make('unwanted');
  await field.press('Backspace');
  finishOther();
  await expect.poll(() => countTags('unwanted')).toBe(1);
  await page.getByRole('textbox', { name: 'Title' }).fill('Sign in');
  await page.getByRole('button', { name: 'Save' }).click();
  const design = () => control.records.designs.where({ title: 'Sign in' }).first();
  await expect.poll(design).toBeDefined();
  expect(control.records.designTags.where({ designId: design()?.id }).count()).toBe(2);
});

test("tags on the page of a design are stored at once, however quick, and beside a colleague's change", async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const node = page.locator('.react-flow__node').filter({ hasText: 'Departures' });
  await node.getByRole('button', { name: 'View details' }).press('Enter');
  await page.getByRole('button', { name: 'Add tag' }).press('Enter');
  await page.getByRole('textbox', { name: 'Tags' }).fill('harbour');
  await page.keyboard.press('Enter');
  const chip = (name: string) => page.getByRole('button', { name: `Remove tag ${name}`, exact: true });
  await chip('harbour').waitFor();
  await page.keyboard.press('Escape');

  const design = control.records.designs.where({ title: 'Departures' }).first();
  const countTags = () => control.records.designTags.where({ designId: design?.id }).count();
  await expect.poll(countTags).toBe(2);
  const { projectId, updatedAt } = control.records.designs.where({ title: 'Departures' }).first() ?? {};
  const change = { projectId, title: 'Sailings', expectedUpdatedAt: updatedAt };
  expect((await control.as('haruto', 'PATCH', `/api/designs/${design?.id}`, change)).status).toBe(200);
  await chip('booking').press('Enter');
  await chip('harbour').press('Enter');
  await expect.poll(countTags).toBe(0);
  expect(control.records.designs.find(design?.id ?? '')?.title).toBe('Sailings');
});
