/*
 * Visits the application screen by screen and asks two functions, run inside the page, for texts
 * that are too faint and states that cannot be told apart. The table of screens is a route and not
 * a set: most openers start from where the entry before them ended, so moving or removing one can
 * break those after it. One application serves the whole route. Each screen is measured in light,
 * in dark and in forced colours before the next one opens.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { findFaintTexts, findLostStates } from './contrast.fixture.ts';
import { shellOf } from './shell.fixture.ts';

async function openDrafts(page: Page): Promise<void> {
  // Leaves the test case that the entry before has opened, as the button for drafts is on the
  // list.
  await page.getByRole('button', { name: 'Back' }).last().click();
  await page.getByRole('button', { name: 'Create with AI' }).click();
}

/** Each screen with a text that shows once it is complete. */
const screens: [name: string, text: string, open: (page: Page) => Promise<unknown>][] = [
  ['Home', 'Milestone schedule', (page) => page.getByRole('tab', { name: 'Home' }).click()],
  ['test cases', 'TC000008', (page) => page.getByRole('tab', { name: 'Test cases' }).click()],
  ['a test case', 'Expected result', (page) => page.getByRole('link', { name: /다섯 번/ }).click()],
  ['AI drafts', 'Reference material', openDrafts],
  ['milestones', '2.5 Waiting list', (page) => page.getByRole('tab', { name: 'Milestones' }).click()],
  ['a milestone', 'Changed by', (page) => page.getByRole('link', { name: '2.4' }).click()],
  ['a runner', 'TC000021', (page) => openPlan(page, '2.4', 'iOS 회귀 테스트', '결제')],
  ['a test record', 'Step results', (page) => page.getByRole('button', { name: /^휴대폰/ }).click()],
  ['the start of a web test', 'schemaVersion', openWebStart],
  ['a script by AI', 'Script generation', (page) => press(page, 'Generate script')],
  ['a test environment', 'Base origin', (page) => press(page, 'Edit environment')],
  ['a web test that ran', 'Saved screenshots', openWebTest],
  ['project settings', 'General', (page) => page.getByRole('tab', { name: 'Settings' }).click()],
  ['an analysis by AI', 'Recommendations', openAnalysis],
  ['a scenario', 'Saved versions', (page) => shellOf(page).openTool('Scenario editor')],
  ['a chosen action', 'Selector value', chooseAction],
  ['the apps that phones test', 'Register app', (page) => shellOf(page).openTool('Device Inspector')],
  ['a chosen app', 'Register app', (page) => press(page, 'Select app')],
  [
    'the exploration of an app',
    'Device to explore',
    (page) => page.getByRole('button', { name: 'Explore app' }).click(),
  ],
  ['a run on a phone', 'Apply run results', openRun],
];

async function chooseAction(page: Page): Promise<void> {
  // Filled in from top to bottom in the scenario editor, which the entry before has opened.
  for (const [field, option] of Object.entries({
    Project: 'Dalmuri',
    'Test case': 'A bed',
    App: 'Android',
  })) {
    // The name has to match exactly, since it would otherwise be found inside longer names too,
    // "App" for instance in any label that contains it.
    await page.getByRole('combobox', { name: field, exact: true }).click();
    await page.getByRole('option', { name: option }).first().click();
  }
  await press(page, 'Add action');
}

async function openRun(page: Page): Promise<void> {
  await shellOf(page).openTool('Run automation scenarios');
  await page.getByRole('combobox', { name: 'Recent server runs' }).click();
  await page.getByRole('option', { name: 'A night from Seoul' }).click();
}

/**
 * Matches part of a name and takes the last button that fits. As a constant it does not exist yet
 * while the table above is built, so entries may use it only inside a function. The openers
 * declared as functions can be named there directly.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name }).last().click();

async function openWebStart(page: Page): Promise<void> {
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await press(page, 'Whoever lost something');
  await press(page, 'Run with AI');
}

async function openWebTest(page: Page): Promise<void> {
  // Leaves the test environment that the entry before has opened, so that the run can be reached.
  await page.keyboard.press('Escape');
  await press(page, 'View run');
}

async function openAnalysis(page: Page): Promise<void> {
  // The route comes here from the project settings, and the analysis starts from the test cases.
  await page.getByRole('tab', { name: 'Test cases' }).click();
  await page.getByRole('button', { name: 'AI analysis' }).click();
  await page.getByRole('radio', { name: 'Coverage analysis' }).click();
  await page.getByRole('button', { name: 'Start analysis' }).click();
}

test('texts can be read in the light and in the dark, and states be told in the colours of the system', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  for (const [name, text, open] of screens) {
    await open(page);
    // Waits for a text that comes late, as a half-loaded screen would pass with its texts
    // unchecked.
    await page.getByText(text).first().waitFor();
    for (const colorScheme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme });
      // The application answers the new scheme in its own time, and measuring before the attribute
      // changes would judge the old colours.
      await page.locator(`html[data-mantine-color-scheme=${colorScheme}]`).waitFor();
      // Playwright sends the function to the page as source text, so it can use nothing from
      // outside its own body. Comparing with an empty list makes a failure name the faint texts.
      expect(await page.evaluate(findFaintTexts), `${name}, ${colorScheme}`).toEqual([]);
    }
    // The colour scheme is still dark here, as this call changes only what it names.
    await page.emulateMedia({ forcedColors: 'active' });
    expect(await page.evaluate(findLostStates), `${name}, forced colours`).toEqual([]);
    // Has to be undone, or the next screen's texts would be measured in the system's colours.
    await page.emulateMedia({ forcedColors: 'none' });
  }
});
