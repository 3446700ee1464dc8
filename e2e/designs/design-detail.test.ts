import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';

test('what is typed stays beside a colleague, who is asked about only where both changed the same', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const design = () => control.records.designs.where({ title: 'Departures' }).first();
  const { id = '', projectId } = design() ?? {};
  const button = (name: string) => page.getByRole('button', { name });
  const changeElsewhere = async (change: object) => {
    const expectedUpdatedAt = control.records.designs.find(id)?.updatedAt;
    const body = { projectId, expectedUpdatedAt, ...change };
    expect((await control.as('haruto', 'PATCH', `/api/designs/${id}`, body)).status).toBe(200);
  };
  const node = page.locator('.react-flow__node').filter({ hasText: 'Departures' });
  await node.getByRole('button', { name: 'View details' }).press('Enter');
  await button('Replace image').press('Enter');

  const dialog = page.getByRole('dialog', { name: 'Upload or replace design image' });
  const title = dialog.getByRole('textbox', { name: 'Title' });
  await dialog.getByRole('textbox', { name: 'Description' }).fill('All sailings of a day');
  await changeElsewhere({ title: 'Ferries' });
  await title.press('Enter');
  await dialog.waitFor({ state: 'hidden' });
  await page.getByRole('heading', { name: 'Ferries' }).waitFor();
  expect(control.records.designs.find(id)).toMatchObject({
    title: 'Ferries',
    description: 'All sailings of a day',
  });

  await button('Replace image').press('Enter');
  await title.fill('Sailings');
  await changeElsewhere({ title: 'Ships' });
  await title.press('Enter');
  await dialog.getByRole('group', { name: 'Title' }).getByText('Ships').waitFor();
  expect(await title.inputValue()).toBe('Sailings');
  await button('Keep mine').press('Enter');
  await button('Edit design').press('Enter');
  await page.getByRole('heading', { name: 'Sailings' }).waitFor();
  await dialog.waitFor({ state: 'hidden' });
});
