import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';

test('what is typed stays when a colleague changes the design, until the latest is asked for', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { id, projectId, updatedAt } = control.records.designs.where({ title: 'Departures' }).first() ?? {};
  const button = (name: string) => page.getByRole('button', { name });
  const node = page.locator('.react-flow__node').filter({ hasText: 'Departures' });
  await node.getByRole('button', { name: 'View details' }).press('Enter');
  await button('Replace image').press('Enter');

  const dialog = page.getByRole('dialog', { name: 'Upload or replace design image' });
  const title = dialog.getByRole('textbox', { name: 'Title' });
  await title.fill('Sailings');
  const change = { projectId, title: 'Ferries', expectedUpdatedAt: updatedAt };
  await control.as('haruto', 'PATCH', `/api/designs/${id}`, change);
  await title.press('Enter');
  await button('Got it').press('Enter');
  await dialog.getByText('The design was changed elsewhere.').waitFor();
  expect(await title.inputValue()).toBe('Sailings');

  await button('Discard input and load the latest').press('Enter');
  await expect.poll(() => title.inputValue()).toBe('Ferries');
  await expect.poll(() => title.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.keyboard.press('End');
  await page.keyboard.type(' and trains');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Ferries and trains' }).waitFor();
  await dialog.waitFor({ state: 'hidden' });
});
