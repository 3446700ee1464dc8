import type { Locator, Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { people } from '../../dev/service/sample/people.ts';
import { startService } from '../../dev/service/service.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const dalmuri = '달무리 Dalmuri';
const inContent = ['New milestone', 'Add design', 'New section', 'Create with AI', 'Run test', 'Edit case'];
const inMilestones = ['Add milestone', 'New test plan', 'New runner', 'Edit milestone', 'Add plan'];
const inPlans = ['Add runner', 'Select test cases', 'Passed'];
const content = [...inContent, ...inMilestones, ...inPlans];
const settings = ['Project name', 'Add member'];
const ownSettings = ['Project name', 'Transfer ownership', 'Add member'];

/** Goes through the tabs of the project and notes what can be changed there. */
async function findWaysToWrite(page: Page): Promise<string[]> {
  const { tab, button } = shellOf(page);
  const main = page.getByRole('main');
  const found: string[] = [];
  /** Looks once the screen shows what everybody may see. */
  const look = async (landmark: Locator, ways: Record<string, Locator>) => {
    await landmark.first().waitFor();
    for (const [name, control] of Object.entries(ways)) {
      if ((await control.first().isVisible()) && (await control.first().isEnabled())) found.push(name);
    }
  };
  const buttons = (...names: string[]) => Object.fromEntries(names.map((name) => [name, button(name)]));

  await tab('Home').click();
  await look(main.getByRole('button', { name: /^2\.4/ }), {
    'New milestone': main.getByRole('button', { name: /New milestone$/ }),
  });
  await tab('Workspace').click();
  await look(button('Welcome'), buttons('Add design'));
  await tab('Test cases').click();
  const testCase = main.getByRole('treeitem').nth(3);
  await look(testCase, buttons('New section', 'Create with AI'));
  await testCase.click();
  await look(button('View automation code'), { ...buttons('Run test'), 'Edit case': button('Edit') });

  await tab('Milestones').click();
  const milestone = main.getByText(/^2\.4/);
  await look(milestone, buttons('Add milestone', 'New test plan', 'New runner'));
  await milestone.click();
  const plan = button('Android regression');
  await look(plan, { 'Edit milestone': button('Edit'), ...buttons('Add plan') });
  await plan.click();
  const runner = main.getByRole('row').nth(1).getByRole('button').first();
  await look(runner, buttons('Add runner'));
  await runner.click();
  await look(main.getByLabel('Search by ID, title, or label'), {
    ...buttons('Select test cases'),
    Passed: main.getByRole('button', { name: /^Passed: / }),
  });

  await button('Project settings').click();
  await look(main.getByRole('heading', { name: 'General' }), {
    'Project name': main.getByLabel('Project name'),
    ...buttons('Transfer ownership'),
  });
  await tab('Members').click();
  await look(main.getByText('Emma Lindqvist'), buttons('Add member'));
  return found;
}

/** Opens the project as somebody whom it doesn't name as its owner. */
async function openAsMember(role: 'OWNER' | 'VIEWER') {
  const service = await startService();
  onTestFinished(() => service.stop());
  const { members } = service.control.records;
  const emma = members.where({ projectId: 'prj_dalmuri', userId: people.emma.id }).first();
  if (emma) members.change(emma, { role });
  const application = await startApplication({ service, signedIn: 'emma' });
  await shellOf(application.page).isAt(dalmuri);
  return application;
}

test('a viewer is offered nothing to write with', async () => {
  const { page } = await openAsMember('VIEWER');
  expect(await findWaysToWrite(page)).toEqual([]);
});

test("a member whose row says owner writes like one, but can't give the project away", async () => {
  const { page, service } = await openAsMember('OWNER');
  expect(await findWaysToWrite(page)).toEqual([...content, ...settings]);
  const { tab, button } = shellOf(page);
  await tab('Milestones').click();
  await button('Add milestone').click();
  await page.getByLabel('Milestone name').fill('3.0 Ferries');
  await page.keyboard.press('Enter');
  await page.getByText('3.0 Ferries').waitFor();
  expect(service.control.records.milestones.where({ title: '3.0 Ferries' }).count()).toBe(1);
});

test('an archived project can only be looked at until its settings make it active again', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, tab, button } = shellOf(page);
  await isAt(dalmuri);
  const setStatus = async (status: 'Active' | 'Archived', sign: string) => {
    await button('Project settings').click();
    await tab('General').click();
    await page.getByRole('combobox', { name: 'Project status' }).click();
    await page.getByRole('option', { name: status }).click();
    await button('Save').last().click();
    await page.getByRole('main').getByText(sign, { exact: true }).waitFor();
    // Whoever leaves before it has settled is asked about unsaved changes.
    await button('Save').and(page.locator('[data-done]')).waitFor();
  };
  await setStatus('Archived', 'Inactive');
  expect(await findWaysToWrite(page)).toEqual(ownSettings);
  await setStatus('Active', 'Active');
  expect(await findWaysToWrite(page)).toEqual([...content, ...ownSettings]);
});
