/*
 * Covers scripts that are generated from the dialog of a test case, and the logins and
 * instructions entered there. `openWithoutScript` removes the scripts of one test case, opens its
 * dialog and returns locators, readers and `beginWriting`, which holds a generation in its
 * unfinished state. The tests then interfere with lost replies, closed dialogs, reloads, an
 * expired session or a colleague's change, and check that neither work nor input is lost. Locators
 * look for their element anew at each use, so they stay valid after a dialog is reopened or the
 * page reloaded.
 */
import { expect, test } from 'vitest';
import { deskAccount } from '../../dev/tested-site/counter.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { allowLocalAddress } from './web-run.fixture.ts';

const creation = 'POST /api/projects/:projectId/web-script-generations';
const lookUp = 'GET /api/projects/:projectId/web-script-generations/by-key/:idempotencyKey';

/** Opens the dialog for a test case that nobody has written a script for. */
async function openWithoutScript(title: string) {
  const { page, service, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { testCases, testRecords, webScripts, webScriptJobs } = control.records;
  const testCaseId = testCases.where({ title }).first()?.id ?? '';
  // With a script left over, the dialog could offer that one, and the tests couldn't tell it from
  // a generated one.
  for (const script of webScripts.where({ testCaseId }).all()) webScripts.remove(script);
  const dialog = page.getByRole('dialog', { name: 'Run with AI' });
  const generate = dialog.getByRole('button', { name: 'Generate script' });

  async function open(): Promise<void> {
    await openPlan(page, '2.4', 'Lost and found', 'Staging');
    await page.getByRole('button', { name: title, exact: true }).click();
    await page.getByRole('button', { name: 'Run with AI' }).click();
  }
  /** However slow this machine is, the model is not done before the returned function is called. */
  async function beginWriting() {
    // The count is taken before the click, so that one more job proves that the service has
    // accepted this generation and not an earlier one.
    const jobs = webScriptJobs.where({}).count();
    const isSlowed = Promise.withResolvers<void>();
    // Holds the first look-up back, so that the page can't learn of a finished job before the time
    // has been moved.
    control.delay(lookUp, isSlowed.promise, { times: 1 });
    await generate.click();
    await expect.poll(() => webScriptJobs.where({}).count()).toBe(jobs + 1);
    // The job must exist before the time moves back, and the look-up is released after that. The
    // later step forward is larger by 3,000, so time ends up past the point where it stood and the
    // job can finish.
    control.advance(-3_600_000);
    isSlowed.resolve();
    return () => control.advance(3_603_000);
  }
  await open();
  return {
    ...{ page, control, desktop, dialog, generate, open, beginWriting },
    chosen: () => dialog.getByRole('combobox', { name: 'Fixed script to run' }).inputValue(),
    record: () => testRecords.where({ testCaseId }).first(),
  };
}

test('a script is written for a record that has none, reviewed, run, and its results taken over', async () => {
  const { page, control, dialog, generate, chosen, record } = await openWithoutScript(
    'The desk opens for whoever works there',
  );
  await dialog.getByRole('button', { name: 'Register or replace QA account' }).click();
  const login = page.getByRole('dialog', { name: 'QA login on this PC' });
  await login.getByLabel('QA username').fill(deskAccount.username);
  await login.getByLabel('QA password').fill(deskAccount.password);
  await login.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Username and password registered').waitFor();

  await dialog.getByLabel('Additional instructions').fill('Press "Sign out"');
  // The double click must lead to one generation only, which the count of creation requests below
  // confirms.
  await generate.dblclick();
  await dialog.getByText('The generated script has been restored.').waitFor();
  await expect.poll(chosen).toMatch(/^Script v/);
  // The quoted words come from the instructions, so finding them in the script shows that the
  // instructions were used.
  await dialog.getByRole('region', { name: 'Fixed script to run' }).getByText('"Sign out"').waitFor();
  expect(control.requests(creation)).toHaveLength(1);

  const start = dialog.getByRole('button', { name: 'Run with AI' });
  await dialog.getByRole('checkbox', { name: 'I reviewed the targets' }).check();
  // Other instructions no longer fit the chosen script, so the start is blocked although the
  // targets were reviewed. Going back to the earlier text makes the script fit again, and the
  // review is ticked once more before the start.
  await dialog.getByLabel('Additional instructions').fill('Press "Leave"');
  await dialog.getByText('Generate and review a script for the current instructions').waitFor();
  expect(await start.isDisabled()).toBe(true);
  await dialog.getByLabel('Additional instructions').fill('Press "Sign out"');
  await dialog.getByRole('checkbox', { name: 'I reviewed the targets' }).check();
  await allowLocalAddress(page, () => start.click());

  await page.getByText('Approve the result, then select steps to apply.').waitFor();
  const press = (name: string) => page.getByRole('button', { name }).click();
  await press('Save review decision');
  await page.getByText('Approved · v1').waitFor();
  // This test case has two steps, so ticking them all gives the button name "Apply 2 selected step
  // results".
  for (const step of await page.getByRole('checkbox', { name: /^Step/ }).all()) await step.check();
  await press('Apply 2 selected step results');
  await page.getByText('This run was already applied.').waitFor();
  expect(record()?.status).toBe('SUCCESS');
});

test('a generation whose reply was lost goes on, also while its dialog or the page is closed', async () => {
  const { page, control, dialog, chosen, open, beginWriting } = await openWithoutScript(
    'The search counts what it found',
  );
  const instructions = dialog.getByLabel('Additional instructions');
  await instructions.fill('Take your time');
  // The request still reaches the service and creates the job; only the answer is lost. The page
  // has to find the job by its key, without showing an error or sending a second creation.
  control.loseReply(creation, { times: 1 });
  const finish = await beginWriting();
  const isWriting = () => dialog.getByText('Generating the script.').waitFor();
  await isWriting();
  expect(await page.getByText('Error', { exact: true }).count()).toBe(0);
  // `exact` is needed, since "Cancel" would also match "Cancel generation", which ends the job and
  // not just the dialog.
  await dialog.getByRole('button', { name: 'Cancel', exact: true }).click();
  await page.getByRole('button', { name: 'Run with AI' }).click();
  await isWriting();
  expect(await instructions.inputValue()).toBe('Take your time');
  // A reload discards what the page held in memory, so both the running job and the way back to it
  // must be found again.
  await page.reload();
  await open();
  await isWriting();
  finish();
  await expect.poll(chosen).toMatch(/^Script v/);
  expect(control.requests(creation)).toHaveLength(1);

  // The returned function is not called this time, so the job is still unfinished when it is
  // cancelled.
  await beginWriting();
  await dialog.getByRole('button', { name: 'Cancel generation' }).click();
  await dialog.getByText('Generation was cancelled.').waitFor();
  expect(await chosen()).toBe('');
});

test('instructions that nobody has sent yet outlast the end of the session', async () => {
  const { page, control, desktop, dialog } = await openWithoutScript('The search counts what it found');
  const instructions = dialog.getByLabel('Additional instructions');
  await instructions.fill('Take your time');
  control.expireSessions('seoyeon');
  // The event stands for the user's return to the window, upon which the page notices that its
  // session has ended.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  // The person has to be set before "Sign in" is clicked, as the sign-in goes through the system
  // browser. The same person returns, and so does the draft.
  await desktop.setSystemBrowser({ person: 'seoyeon' });
  await page.getByRole('button', { name: 'Sign in' }).click();
  await expect.poll(() => instructions.inputValue()).toBe('Take your time');
});

test('a login is stored after a look at what a colleague has changed of its environment', async () => {
  const { page, control, dialog } = await openWithoutScript('The desk opens for whoever works there');
  await dialog.getByRole('button', { name: 'Register or replace QA account' }).click();
  const login = page.getByRole('dialog', { name: 'QA login on this PC' });
  await login.getByLabel('QA username').fill(deskAccount.username);
  await login.getByLabel('QA password').fill(deskAccount.password);
  const { testEnvironments } = control.records;
  // All environments change while the login dialog is open, whichever of them it belongs to. The
  // raised version makes what the dialog knows outdated.
  for (const environment of testEnvironments.where({}).all())
    testEnvironments.change(environment, { name: 'Night desk', version: environment.version + 1 });
  // The first save is not carried out but brings up the new name; the second, after that look,
  // stores the login. The fields are not filled in again between the two.
  await login.getByRole('button', { name: 'Save' }).click();
  await login.getByText(/^Night desk/).waitFor();
  await login.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Username and password registered').waitFor();
});
