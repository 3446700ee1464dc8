import { expect, test } from 'vitest';
import { startApplication } from './harness/start-application.ts';
import { workspaceOf } from './workspace-page.fixture.ts';

test('a snapshot still shows a design that was deleted since, and leads by keyboard to its test cases', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { designs } = service.control.records;
  const departures = designs.where({ title: 'Departures' }).first();
  if (!departures) throw new Error('The sample has no such design.');
  designs.remove(departures);

  await workspaceOf(page).tab('Snapshots').click();
  await page.getByRole('button', { name: 'Departures', exact: true }).press('Enter');
  const drawer = page.getByRole('dialog');
  await drawer.getByRole('img', { name: 'Departures', exact: true }).first().waitFor();
  await drawer.getByRole('link', { name: 'View details in a new window' }).first().press('Enter');
  await drawer.getByRole('button', { name: 'Back to list' }).waitFor();
  await page.keyboard.press('Enter');
  await drawer.getByRole('button', { name: 'Sorting by price keeps full departures at the end' }).waitFor();
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'hidden' });

  await page.getByRole('button', { name: 'View details', exact: true }).click();
  await page.getByText('7 designs · 39 test cases').waitFor();
  expect(await page.getByRole('img', { name: 'Departures', exact: true }).count()).toBe(1);
});
