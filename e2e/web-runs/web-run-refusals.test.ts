/*
 * Tries to start one web test against a row of obstacles, and expects each to show its own reason
 * and to clear the review. `addSites` first puts the unreachable environments into the service's
 * records, each with a script of its own; then each row of `refusals` picks an environment and
 * sets its obstacle. All rows go through the same open dialog, so an obstacle must be used up
 * within its own row or it would spoil the next.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addWebScript } from '../../dev/service/resources/web-automation/scripts/script-versions.ts';
import type { Service } from '../../dev/service/service.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';

const title = 'Whoever lost something reports it without an account';
const staging = 'Lost and found, staging';

/** Sites that a run can't reach, each with the sample's script. */
const sites = {
  'Cloud machine': 'http://169.254.169.254',
  // No part of a name may be this long, so that no name server has to be asked.
  'Nowhere to be found': `http://${'x'.repeat(64)}.example`,
};

/**
 * Copies the definition of the test case's first script to each unreachable site, so that a
 * missing script is not what stops the run. It throws if the sample lacks the case or its script,
 * since the rows would then fail for an unrelated reason.
 */
function addSites({ control: { records } }: Service): void {
  const testCase = records.testCases.where({ title }).first();
  const script = records.webScripts.where({ testCaseId: testCase?.id ?? '' }).first();
  if (!testCase || !script) throw new Error(`No script for ${title}`);
  for (const [name, baseUrl] of Object.entries(sites)) {
    const environment = records.testEnvironments.add({
      ...{ projectId: testCase.projectId, name, kind: 'STAGING', version: 1, disabled: false },
      ...{ baseUrl, allowedOrigins: [baseUrl] },
    });
    addWebScript(records, testCase, environment, script.definition);
  }
}

const registration = 'POST /api/projects/:projectId/web-local-targets';
const question = (page: Page) => page.context().waitForEvent('page');
/**
 * Names match in part, and a button that opens a dialog can share its name with one inside; the
 * last match is the one further down the document.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name }).last();

/** The site, what stands in the way, and why the run did not start. */
const refusals: [site: string, hinder: (page: Page, service: Service) => unknown, reason: string][] = [
  ['Cloud machine', () => {}, 'the address is not allowed'],
  ['Nowhere to be found', () => {}, 'Could not verify the target address'],
  [
    staging,
    async (page) => {
      const asked = await question(page);
      // The window can close under the click, which makes the click reject; whether the denial
      // counted is shown by the reason awaited afterwards.
      await button(asked, 'Deny')
        .click()
        .catch(() => {});
    },
    'local address access was not approved',
  ],
  [
    staging,
    async (page) => {
      // The question is left unanswered here: the stop is pressed in the main window while the
      // question is still open.
      await question(page);
      await button(page, 'Request stop').click();
    },
    'Execution preparation was cancelled',
  ],
  [
    staging,
    (_, { control }) => {
      const answer = { protocolVersion: 1, localTargetId: '', busy: true };
      const { id } = control.records.localTargets.where({}).first() ?? { id: '' };
      // Answers the registration once with the id of a recorded target and `busy` set. With
      // `times: 1` the next row meets its own failure and not this answer.
      control.answer(registration, JSON.stringify({ code: 200, data: { ...answer, localTargetId: id } }), {
        ...{ times: 1, type: 'application/json' },
      });
    },
    'Another execution or cleanup is in progress',
  ],
  [
    staging,
    (_, { control }) => control.fail(registration, 403, 'api.error.forbidden', { times: 1 }),
    'Your current account or project access does not allow execution',
  ],
];

test('a web test that does not start says why, and has to be reviewed again', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  addSites(service);
  await openPlan(page, '2.4', 'Lost and found', 'Staging');
  await page.getByRole('button', { name: title, exact: true }).click();
  await page.getByRole('button', { name: 'Run with AI' }).click();
  const dialog = page.getByRole('dialog', { name: 'Run with AI' });
  const review = dialog.getByRole('checkbox', { name: 'I reviewed the targets' });
  for (const [site, hinder, reason] of refusals) {
    await dialog.getByRole('combobox', { name: 'Registered environment' }).click();
    await page.getByRole('option', { name: site }).click();
    await review.check();
    // The obstacle is set up before the click, because `waitForEvent` only sees a window that
    // opens after the call. It is awaited after the click, since the question doesn't appear
    // before it and waiting here would never end.
    const hindered = hinder(page, service);
    await dialog.getByRole('button', { name: 'Run with AI' }).click();
    await hindered;
    await dialog.getByText(reason).waitFor();
    // `check` does nothing to a box that is already ticked, so this line alone proves that the
    // refusal cleared it. The reason is passed along to tell which row failed.
    expect(await review.isChecked(), reason).toBe(false);
  }
});
