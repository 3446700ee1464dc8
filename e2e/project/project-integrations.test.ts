import { expect, test, vi } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

test("the address of the team's chat is stored, replaced and removed, and never shown again", async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  const stored = () => service.control.records.projects.find('prj_dalmuri')?.slackWebhookUrl;
  const addressOf = (token: string) => `https://hooks.slack.com/services/T0/B0/${token}`;
  const field = page.getByLabel('Webhook URL', { exact: true });
  await button('Project settings').click();
  await tab('Notifications').click();

  await field.fill(addressOf('a/b'));
  await field.press('Enter');
  await page.getByText('Enter a valid Webhook URL').waitFor();
  await field.fill(` ${addressOf('first')} `);
  service.control.fail('PATCH /api/projects/prj_dalmuri', 400, 'api.error.slack.webhookInvalid', {
    times: 1,
  });
  await field.press('Enter');
  await page.getByRole('alert').filter({ hasText: 'Error' }).waitFor();
  expect(await field.inputValue()).toBe(` ${addressOf('first')} `);
  await button('Save integration').click();

  await button('Change Webhook').click();
  expect(stored()).toBe(addressOf('first'));
  expect(await field.inputValue()).toBe('');
  await field.fill(addressOf('second'));
  await field.press('Enter');
  await field.waitFor({ state: 'hidden' });
  expect(stored()).toBe(addressOf('second'));

  await button('Remove integration').click();
  await field.waitFor();
  expect(stored()).toBe(null);
});

test('the plan leads to the place on the web where it is paid', async () => {
  const { page, desktop, service } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  await button('Project settings').click();
  await tab('Plan').click();
  await page.getByRole('link', { name: 'Open the plan page on the web' }).click();
  const address = `${service.origin}/projects/prj_dalmuri/settings?menu=billing`;
  await vi.waitFor(async () => expect(await desktop.addressesOpened()).toEqual([address]));
  expect(service.control.requests('GET /api/projects/:projectId/billing')).toEqual([]);
});
