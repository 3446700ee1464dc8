/*
 * Gives the tests of test cases their common steps: finding and editing one in the window, reading
 * its records, changing it as another user, and typing through an input method. `openTestCases`
 * goes to the list and returns helpers bound to that page and service, whose locators are resolved
 * at each use. Saving has two parts: `save` only presses the keys, and `isSaved` waits until the
 * form is gone, so records should be read after the latter.
 */
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Control } from '../../dev/service/control.ts';
import type { Service } from '../../dev/service/service.ts';
import type {
  TestCaseStep,
  TestCaseStepInput,
} from '../../renderer/core/data/test-cases/test-case-records.ts';
import { shellOf } from '../desktop/shell.fixture.ts';

/** The sample's test cases as a user finds them, and the service's records behind them. */
export async function openTestCases(page: Page, { control }: Service) {
  const { records } = control;
  const { tab, button } = shellOf(page);
  await tab('Test cases').click();
  const row = (title: string) => page.locator('[data-testcase-id]', { hasText: title });
  const editor = page.locator('.vostrel-testcase-editor');
  return {
    row,
    editor,
    // Steps count from 0, in the order of the page.
    textbox: (name: string, step = 0): Locator => page.getByRole('textbox', { name, exact: true }).nth(step),
    async edit(title: string) {
      await row(title).getByRole('link').click();
      await button('Edit').click();
      await editor.waitFor();
    },
    /** Opens the form for a new test case of the first section. */
    async write() {
      const section = page.getByRole('tree', { name: 'Sections' }).getByRole('treeitem').first();
      await section.hover();
      await section.getByRole('button', { name: 'Section menu' }).click();
      await page.getByRole('menuitem', { name: 'Add test case' }).click();
      await editor.waitFor();
    },
    save: () => page.keyboard.press('Control+S'),
    isSaved: () => editor.waitFor({ state: 'detached' }),
    changeElsewhere: (title: string, change: Change) => changeElsewhere(control, title, change),
    // Looks the records up at each call, so a result kept from before a save is out of date.
    stored(title: string) {
      const testCase = records.testCases.where({ title }).first();
      const steps = records.testCaseSteps.where({ testCaseId: testCase?.id ?? '' }).all();
      return { ...testCase, steps };
    },
  };
}

/**
 * What it returns is spread last into the request, so it can also replace `projectId` or
 * `expectedUpdatedAt`.
 */
type Change = (steps: TestCaseStepInput[]) => object;

/** Changes a test case as a colleague does; `change` receives its steps as they are written. */
export async function changeElsewhere(control: Control, title: string, change: Change): Promise<void> {
  const { id, projectId, updatedAt } = control.records.testCases.where({ title }).first() ?? {};
  const path = `/api/testcases/${id}`;
  const { data } = await control.as('haruto', 'GET', `${path}?projectId=${projectId}`);
  // Steps are read with whole designs but written with their ids, so the three design fields give
  // way to `designIds`.
  const steps: TestCaseStepInput[] = data.steps.map(
    ({ design, designId, designs, ...step }: TestCaseStep) => ({
      ...step,
      designIds: designs.map((linked) => linked.id),
    }),
  );
  const body = { projectId, expectedUpdatedAt: updatedAt, ...change(steps) };
  expect((await control.as('haruto', 'PATCH', path, body)).status).toBe(200);
}

/** Types as an input method does: each syllable changes until the next one begins. */
export async function compose(page: Page, ...syllables: string[][]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  for (const stages of syllables) {
    for (const text of stages) {
      const end = text.length;
      // Replaces the syllable in progress and keeps the caret behind it.
      await session.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
    }
    // Commits the last stage: `ㄱ`, `겨`, `결` leave a single `결`.
    await session.send('Input.insertText', { text: stages.at(-1) ?? '' });
  }
  await session.detach();
}
