import { expect, test } from 'vitest';
import { startApplication } from './harness/start-application.ts';
import { workspaceOf } from './workspace-page.fixture.ts';

const dalmuri = '달무리 Dalmuri';

test('a rename on top of another one is refused, and the typed title stays', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, button } = workspaceOf(page);
  const title = page.getByRole('textbox', { name: 'Name' });
  const edit = page.getByRole('button', { name: /^Edit the title/ });
  await isAt(dalmuri);

  await edit.click();
  await title.fill('Night lines');
  await service.control.as('seoyeon', 'PATCH', '/api/projects/prj_dalmuri', { title: 'Moonlines' });
  await title.press('Enter');
  await button('Got it').click();
  expect(await title.inputValue()).toBe('Night lines');

  await title.press('Escape');
  await isAt('Moonlines');
  await edit.click();
  await title.fill('Night lines');
  await title.press('Enter');
  await isAt('Night lines');
  await page.getByRole('navigation').getByRole('button', { name: 'Night lines' }).waitFor();
});

test('a project is deleted once its name was typed, and the next one takes its place', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, tab, button } = workspaceOf(page);
  await isAt(dalmuri);
  await tab('Settings').click();
  await button('Schedule deletion').click();
  const dialog = page.getByRole('dialog', { name: 'Delete project' });
  const confirm = dialog.getByRole('button', { name: 'Schedule deletion' });
  const name = dialog.getByLabel('Project name');
  await name.fill('달무리 dalmuri');
  expect(await confirm.isDisabled()).toBe(true);

  await name.fill(` ${dalmuri} `);
  await confirm.click();
  await page.getByText('Project deletion scheduled.').waitFor();
  await isAt('港の窓口 Harbour Desk');
  expect(service.control.records.projects.find('prj_dalmuri')).toBeUndefined();
});
