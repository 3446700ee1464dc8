import { test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test('a snapshot still shows a design that was deleted since, and leads by keyboard to its test cases', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { designs } = service.control.records;
  const departures = designs.where({ title: 'Departures' }).first();
  if (!departures) throw new Error('The sample has no such design.');
  designs.remove(departures);

  await shellOf(page).tab('Snapshots').click();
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
  await page.getByRole('img', { name: 'Departures', exact: true }).waitFor();
});

test('the designs of a tag are saved, and stay in the snapshot as they were', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab } = shellOf(page);
  await tab('Workspace').click();
  const filter = page.getByRole('group', { name: 'Tag filter' });
  await filter.getByRole('button', { name: 'Tag filter', exact: true }).press('ArrowDown');
  await page.getByRole('dialog', { name: 'Tag filter' }).getByRole('textbox').fill('booking');
  await page.keyboard.press('Enter');
  await filter.getByText('booking').waitFor();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Save snapshot' }).press('Enter');
  await page.getByRole('textbox', { name: 'Snapshot title' }).fill('Before the new prices');
  await page.keyboard.press('Enter');
  await page.getByText('Snapshot v2 saved.').waitFor();
  const { designs } = service.control.records;
  for (const design of designs.where({ title: 'Departures' }).all()) designs.remove(design);

  await tab('Snapshots').click();
  await page.getByText('Before the new prices').waitFor();
  await page.getByRole('button', { name: 'View details', exact: true }).first().click();
  await page.getByRole('img', { name: 'Departures', exact: true }).waitFor();
  await page.getByText('booking', { exact: true }).waitFor();
});
