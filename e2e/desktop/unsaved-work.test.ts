import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { expectQuestions, shellOf } from './shell.fixture.ts';

const dalmuri = '달무리 Dalmuri';
const harbour = '港の窓口 Harbour Desk';

test('a half-typed project is given up only when that is wanted, and waits behind settings and tools', async () => {
  const { page, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { project, tab, button, isAt } = shellOf(page);
  const name = page.getByLabel('Project name');
  const isKept = async () => expect(await name.inputValue()).toBe('Night ferries');
  await tab('Milestones').click();
  await button('Register project').click();
  await name.fill('Night ferries');

  await expectQuestions(page, {
    cancel: () => button('Cancel').click(),
    'another project': () => project(harbour).click(),
    'its shortcut': () => page.keyboard.press('Control+2'),
    'a step back': () => page.keyboard.press('Alt+ArrowLeft'),
    'a step back by the system': () => desktop.sendAppCommand('browser-backward'),
  });
  await isKept();

  await page.keyboard.press('Control+Comma');
  await page.getByRole('heading', { name: 'Settings' }).waitFor();
  await tab('Account').click();
  await expectQuestions(page, {
    'a tab of the project': () => tab('Milestones').click(),
    'signing out': () => button('Sign out').click(),
  });
  await tab('Devices').click();
  await button('Device & app tools').click();
  await button('Overview').click();
  await page.getByRole('heading', { name: 'Desktop dashboard' }).waitFor();
  await button('Register project').click();
  await isKept();

  await button('Cancel').click();
  await button('Discard changes').click();
  await isAt(dalmuri, 'Milestones');
  expect(await name.count()).toBe(0);
});

test('a half-typed test case is given up only when that is wanted, and waits behind a tool', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon', display: { width: 1600, height: 900 } });
  const { project, tab, button, isAt } = shellOf(page);
  await tab('Test cases').click();
  await page.getByRole('button', { name: 'Test case details panel' }).first().click();
  await page.getByRole('complementary').getByRole('button', { name: 'Edit' }).click();
  const title = page.getByRole('textbox', { name: 'Title', exact: true });
  await title.fill('A wrong code locks the form');

  await expectQuestions(page, {
    'its own way back': () => page.getByRole('main').getByRole('button', { name: 'Back' }).click(),
    cancel: () => button('Cancel').click(),
    'its own tab': () => tab('Test cases').click(),
    'another tab': () => tab('Milestones').click(),
    settings: () => tab('Settings').click(),
    'the shortcut of the settings': () => page.keyboard.press('Control+Comma'),
    'the dashboard': () => button(`Open ${dalmuri} dashboard`).click(),
    'another project': () => project(harbour).click(),
    'a new project': () => button('Register project').click(),
    'a step back': () => page.keyboard.press('Control+BracketLeft'),
  });
  await button('Explore app').click();
  await button('Start exploration').waitFor();
  await tab('Test cases').click();
  expect(await title.inputValue()).toBe('A wrong code locks the form');

  await tab('Milestones').click();
  await button('Discard changes').click();
  await isAt(dalmuri, 'Milestones');
  await tab('Test cases').click();
  expect(await title.count()).toBe(0);
});

test('a half-typed project title is asked about before its project is left', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const { project, tab, button, isAt } = shellOf(page);
  await tab('Snapshots').click();
  await page.getByRole('button', { name: `Edit the title of ${dalmuri}` }).click();
  const title = page.getByLabel('Name', { exact: true });
  await title.fill('Night trains');

  await expectQuestions(page, {
    'another project': () => project(harbour).click(),
    'a step back': () => button('Back').click(),
  });
  await button('Register project').click();
  await page.getByRole('heading', { name: 'Register project' }).waitFor();
  await button('Cancel').last().click();
  await tab('Milestones').click();
  expect(await title.inputValue()).toBe('Night trains');

  await project(harbour).click();
  await button('Discard changes').click();
  await isAt(harbour, 'Workspace');
});

test('half-typed settings are given up only when that is wanted, and wait behind whatever stands in front', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const { project, tab, button, isAt } = shellOf(page);
  await button('Project settings').click();
  const description = page.getByLabel('Project description');
  await description.fill('Night trains and their sleeping cars');
  await expectQuestions(page, {
    'another menu': () => tab('Members').click(),
    'another tab': () => tab('Milestones').click(),
    'another project': () => project(harbour).click(),
    'a new project': () => button('Register project').click(),
    'a step back': () => page.keyboard.press('Alt+ArrowLeft'),
  });

  await tab('Settings').click();
  await page
    .getByRole('tabpanel', { name: 'General' })
    .last()
    .getByLabel('Web URL')
    .fill('https://night.example');
  await expectQuestions(page, {
    'another menu': () => tab('Account').click(),
    'a tool': () => button('Explore app').click(),
    'the settings of the project': () => button('Project settings').click(),
    'a step back': () => page.keyboard.press('Alt+ArrowLeft'),
  });
  await page.keyboard.press('Alt+ArrowLeft');
  await button('Discard changes').click();
  expect(await description.inputValue()).toBe('Night trains and their sleeping cars');

  await tab('Milestones').click();
  await button('Discard changes').click();
  await isAt(dalmuri, 'Milestones');
});

test('an app that is half typed in the inspector is given up with the session only when that is wanted', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const { tab, button, openTool, isAt } = shellOf(page);
  await isAt(dalmuri);
  await openTool('Device Inspector');
  await page.getByRole('textbox', { name: 'App name' }).fill('Night ferries');
  await tab('Milestones').click();
  await tab('Settings').click();
  await tab('Account').click();
  await expectQuestions(page, { 'signing out': () => button('Sign out').click() });
  await button('Sign out').click();
  await button('Discard changes').click();
  await button('Sign in').waitFor();
});

test('what stands behind the settings hears no keys', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon', display: { width: 1600, height: 900 } });
  const { tab } = shellOf(page);
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  await page
    .getByRole('button', { name: /^Open the right-side details panel/ })
    .first()
    .click();
  const memo = page.getByRole('textbox', { name: 'Enter a memo' });
  await memo.click();
  await page.keyboard.type('The list jumps');

  await tab('Settings').click();
  await page.getByRole('heading', { name: 'Settings' }).waitFor();
  await page.keyboard.press('Escape');
  await tab('Milestones').click();
  expect((await memo.innerText()).trim()).toBe('The list jumps');
  await expectQuestions(page, {
    Escape: () => page.keyboard.press('Escape'),
    'the tab that is open': () => tab('Milestones').click(),
  });
});
