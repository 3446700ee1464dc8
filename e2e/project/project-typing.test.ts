import { expect, test, vi } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const project = '/api/projects/prj_dalmuri';

test('settings are stored as typed, beside what a colleague stores and whatever fails', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { button } = shellOf(page);
  const stored = () => control.records.projects.find('prj_dalmuri');
  const changeElsewhere = (change: object) => control.as('seoyeon', 'PATCH', project, change);
  await button('Project settings').click();
  const form = page.locator('form').filter({ has: page.getByLabel('Project description') });
  const description = page.getByLabel('Project description');
  const save = form.getByRole('button', { name: 'Save' });

  const answer = Promise.withResolvers<void>();
  control.delay(`PATCH ${project}`, answer.promise, { times: 1 });
  await page.getByLabel('Project name').fill('Night lines');
  await page.keyboard.press('Enter');
  await vi.waitFor(() => expect(control.requests(`PATCH ${project}`)).toHaveLength(1));
  await description.fill('');
  await page.keyboard.type('Sleeping');
  answer.resolve();
  await vi.waitFor(() => expect(stored()?.title).toBe('Night lines'));
  await changeElsewhere({ webUrl: 'https://night.example', status: 'ACTIVE' });

  const mend = control.fail(`GET ${project}`, 503);
  await page.context().setOffline(true);
  await page.keyboard.type(' cars');
  await page.context().setOffline(false);
  await page.keyboard.type(' and ferries');
  mend();
  control.fail(`PATCH ${project}`, 503, undefined, { times: 1 });
  await save.click();
  await button('Got it').click();
  await changeElsewhere({ description: 'Trains' });
  await save.click();
  await button('Keep mine').click();
  expect(stored()?.description).toBe('Trains');
  await save.click();
  await page.getByText('Project settings saved').waitFor();
  expect(stored()).toMatchObject({
    title: 'Night lines',
    description: 'Sleeping cars and ferries',
    webUrl: 'https://night.example',
  });
});

test('a title and a webhook that are stored late take no keys from what is typed by then', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, button, tab } = shellOf(page);
  const delayAnswer = () => {
    const answer = Promise.withResolvers<void>();
    service.control.delay(`PATCH ${project}`, answer.promise, { times: 1 });
    return answer.resolve;
  };
  const title = page.getByRole('banner').getByRole('button', { name: /^Edit the title/ });

  const answerTitle = delayAnswer();
  await title.click();
  await page.keyboard.type('Night lines');
  await page.keyboard.press('Enter');
  const search = page.getByPlaceholder('Search test cases');
  await search.click();
  await page.keyboard.type('Busan');
  answerTitle();
  await isAt('Night lines');
  await page.keyboard.type(' by night');
  expect(await search.inputValue()).toBe('Busan by night');

  await button('Project settings').click();
  await tab('Notifications').click();
  const answerWebhook = delayAnswer();
  await page.getByLabel('Webhook URL', { exact: true }).fill('https://hooks.slack.com/services/T0/B0/a');
  await page.keyboard.press('Enter');
  await title.click();
  await page.keyboard.type('Day');
  answerWebhook();
  await button('Change Webhook').waitFor();
  await page.keyboard.type(' lines');
  await page.keyboard.press('Enter');
  await isAt('Day lines');
});

test('addresses typed faster than the service answers are all added, and a refused one is named', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { tab, button } = shellOf(page);
  const { users, members } = control.records;
  const ids = ['ada', 'ben', 'cleo', 'dag'].map(
    (name) => users.add({ name, email: `${name}@dalmuri.example`, profileImageUrl: null }).id,
  );
  await button('Project settings').click();
  await tab('Members').click();
  const answers = Promise.withResolvers<void>();
  control.delay('POST /api/projects/:projectId/members', answers.promise);
  await page.getByLabel('Email').click();
  for (const name of ['ada', 'nobody', 'ben', 'cleo']) {
    await page.keyboard.type(`${name}@dalmuri.example`);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.type('dag');
  answers.resolve();
  await page.getByRole('alert').filter({ hasText: 'nobody@dalmuri.example' }).waitFor();
  await vi.waitFor(() =>
    expect(members.where({ projectId: 'prj_dalmuri' }).values('userId')).toEqual(
      expect.arrayContaining(ids.slice(0, 3)),
    ),
  );
  expect(await page.getByLabel('Email').inputValue()).toBe('dag');

  control.loseReply('POST /api/projects/:projectId/members', { times: 1 });
  await page.keyboard.type('@dalmuri.example');
  await page.keyboard.press('Enter');
  await page.getByText('Could not process the request.').waitFor();
  await page.keyboard.press('Enter');
  await vi.waitFor(async () => expect(await page.getByLabel('Email').inputValue()).toBe(''));
  expect(members.where({ userId: ids[3] }).count()).toBe(1);
});

test('what stood in small fields when the session expired comes back after the next sign-in', async () => {
  const { page, service, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button } = shellOf(page);
  await page
    .getByRole('banner')
    .getByRole('button', { name: /^Edit the title/ })
    .click();
  await page.keyboard.type('Night lines');
  await tab('Settings').click();
  await tab('Account').click();
  await page.getByLabel('Email').fill('emma@');

  service.control.expireSessions('seoyeon');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await desktop.setSystemBrowser({ person: 'seoyeon' });
  await button('Sign in').click();
  await page.getByLabel('Email').waitFor();
  expect(await page.getByLabel('Email').inputValue()).toBe('emma@');
  expect(await page.getByRole('textbox', { name: 'Name', exact: true }).inputValue()).toBe('Night lines');
});

test('what was typed stays in sight when the project is taken away, until the user leaves it', async () => {
  const { page, service } = await startApplication({ signedIn: 'haruto' });
  const { tab, button, isAt } = shellOf(page);
  const { members } = service.control.records;
  const membership = members.where({ projectId: 'prj_dalmuri', userId: 'usr_haruto' }).first();
  if (!membership) throw new Error('The sample has changed.');
  members.change(membership, { role: 'ADMIN' });
  await button('Project settings').click();
  const description = page.getByLabel('Project description');
  await description.fill('Sleeping cars');

  members.remove(membership);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await vi.waitFor(async () => expect(await description.isDisabled()).toBe(true));
  expect(await description.inputValue()).toBe('Sleeping cars');
  await tab('Milestones').click();
  await button('Discard changes').click();
  await isAt('港の窓口 Harbour Desk');
});
