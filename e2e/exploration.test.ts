/*
 * Follows one exploration from the choice of a phone to the design it leaves in the workspace. The
 * application starts with a Pixel plugged in and the automation engine installed, and the
 * service's explorer is told beforehand when to ask for help. Designs known before the run are
 * compared with those after it, which gives the title to look for on screen.
 */
import { expect, test } from 'vitest';
import { pixel } from '../dev/devices/sample-phones.ts';
import { allowWork } from './device-work.fixture.ts';
import { startApplication } from './harness/start-application.ts';

test('an app is explored on a phone: watched, helped, ended with its results, which the workspace shows', async () => {
  const { page, service } = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: true,
  });
  service.control.explorer.questionAt = 3;
  const button = (name: string) => page.getByRole('button', { name });
  // Reads the records anew at each call, so it can be asked before and after the run.
  const titles = () =>
    service.control.records.designs
      .where({})
      .all()
      .map(({ title }) => title);
  const known = titles();

  await button('Explore app').click();
  await page.getByRole('combobox', { name: 'Device to explore' }).click();
  await page.getByRole('option', { name: 'Pixel 8' }).click();
  await allowWork(page, () => button('Start exploration').click());
  await page.getByRole('img', { name: 'Screen of the device being explored' }).waitFor();

  const question = page.getByRole('dialog', { name: 'Your input is needed' });
  await question.getByRole('img', { name: 'Screen that needs your attention' }).waitFor();
  await question.getByRole('button', { name: 'Done, continue' }).click();
  await question.waitFor({ state: 'detached' });

  // Whoever goes elsewhere sees from there how far it is, and finds everything as it was left.
  await page.getByRole('searchbox', { name: 'Search records' }).fill('not been opened');
  await page.getByRole('tab', { name: 'Workspace' }).click();
  await page.getByRole('button', { name: 'Explore app Exploring' }).click();
  await page.getByRole('listitem').filter({ hasText: 'has not been opened from here yet' }).first().waitFor();

  await button('End exploration').click();
  await page
    .getByRole('dialog', { name: 'Exploration ended' })
    .getByRole('button', { name: 'Close' })
    .last()
    .click();
  await page.getByRole('region', { name: 'Exploration results' }).getByText('Designs').waitFor();
  // The sample may bring designs of its own, so only a new title counts: with A known and A and B
  // stored now, it is B. If there is none, the empty text fails the next line.
  const [found = ''] = titles().filter((title) => !known.includes(title));
  expect(found).not.toBe('');
  await page.getByRole('tab', { name: 'Workspace' }).click();
  await page.getByTitle(found, { exact: true }).first().waitFor();
});
