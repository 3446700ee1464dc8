import { pixel } from '../../dev/devices/sample-phones.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

/** Opens the run panel with the scenario of a test case chosen, for the one phone that is there. */
export async function openRunPanel(title: string, phone = pixel) {
  const application = await startApplication({
    signedIn: 'seoyeon',
    devices: [phone],
    automationEngine: true,
  });
  const { page, service } = application;
  const { records } = service.control;
  const known = new Set(records.runAttempts.where({}).values('id'));

  const { tab, button } = shellOf(page);
  await tab('Settings').click();
  await tab('Devices').click();
  await button('Device & app tools').click();
  await button('Run automation scenarios').click();
  const choices = {
    Project: '달무리 Dalmuri',
    'Test case': title,
    App: /Android/,
    'Scenario version': /^v1/,
  };
  for (const [name, option] of Object.entries(choices)) {
    await page.getByRole('combobox', { name }).click();
    await page.getByRole('option', { name: option }).click();
  }
  return {
    ...application,
    button,
    /** What is told of the run that is followed. */
    run: page.getByRole('article', { name: title }),
    /** At the service, since the start. */
    attempts: () =>
      records.runAttempts
        .where({})
        .all()
        .filter(({ id }) => !known.has(id)),
  };
}
