import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const logo = join(import.meta.dirname, '../../dev/service/sample/screens/logo.webp');

async function fillForm(page: Page, title: string): Promise<void> {
  await page.getByRole('navigation').getByRole('button', { name: 'Register project' }).click();
  await page.getByLabel('Project name').fill(title);
  await page.getByRole('combobox', { name: 'Platforms' }).click();
  await page.getByRole('option', { name: 'Web' }).click();
  await page.getByLabel('Web URL').fill('https://lanterns.example');
}

const submit = (page: Page) => page.locator('#desktop-project-form button[type=submit]');

test('a project whose logo could not be stored is finished later and exists once', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon', service: { sample: 'empty' } });
  const heal = service.control.fail('POST /api/file/upload-sessions', 503);
  await fillForm(page, 'Lanterns');
  await page.locator('#desktop-project-form input[type=file]').setInputFiles(logo);
  await submit(page).click();
  await page.getByRole('button', { name: 'Got it' }).click();
  await page.getByText('its logo could not be saved').waitFor();
  expect(await page.getByLabel('Project name').getAttribute('readonly')).not.toBeNull();

  heal();
  await submit(page).click();
  await shellOf(page).isAt('Lanterns');
  const projects = service.control.records.projects.where({}).all();
  expect(projects).toMatchObject([{ title: 'Lanterns', webUrl: 'https://lanterns.example' }]);
  expect(projects[0]?.logoKey).toBeTruthy();
});

test('a creation whose reply was lost is not repeated, and a field that the service refuses is focused', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon', service: { sample: 'empty' } });
  await fillForm(page, 'Lanterns');
  await page.getByRole('combobox', { name: 'Platforms' }).click();
  await page.getByRole('option', { name: 'iOS' }).click();
  const bundleId = page.getByLabel('iOS bundle ID');
  await bundleId.fill('example.taken');
  const invalid = 'api.error.project.iosBundleIdInvalid';
  const fieldErrors = { iosBundleId: invalid } as const;
  service.control.fail('POST /api/projects', 400, invalid, { times: 1, fieldErrors });
  await submit(page).click();
  await page.getByText('Enter a valid iOS bundle ID').waitFor();
  expect(await bundleId.evaluate((input) => input === document.activeElement)).toBe(true);

  await bundleId.fill('example.lanterns');
  service.control.loseReply('POST /api/projects', { times: 1 });
  await submit(page).click();
  await page.getByText('Your input has been kept').waitFor();
  await submit(page).click();
  await shellOf(page).isAt('Lanterns');
  expect(service.control.records.projects.where({}).count()).toBe(1);
});
