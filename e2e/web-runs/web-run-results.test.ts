/*
 * Follows web runs on their own page, through approval, rejection, a blocked address and a stop.
 * Except for the blocked run, `followOwnRun` starts them over the desktop bridge, answers the
 * question about the local address, opens the page and hands back readers for the run and its
 * record. The tests act in the window and then compare what it says with the service's records or
 * the requests it received, so a text on the page alone doesn't decide them.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import { readStart } from '../../dev/service/web-run-start.fixture.ts';
import { startSite } from '../../main/web-runs/execution/script-run.fixture.ts';
import { catalogs } from '../../shared/catalogs/catalogs.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { allowLocalAddress, openWebRun, startWebRun } from './web-run.fixture.ts';

/** Begins a run of the sample in this computer's browser, with pictures, and opens its page. */
async function followOwnRun(until?: Promise<void>) {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  // The hold has to be in place before the run starts, or its first events would be answered at
  // once.
  if (until) control.holdReply('POST /api/projects/:projectId/automation-runs/:runId/events', until);
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const { request } = await readStart(service, '/');
  const started = await allowLocalAddress(page, () =>
    startWebRun(page, { ...request, captureEvidence: true }),
  );
  expect(started).toMatchObject({ status: 'RUNNING' });
  // This reads the records anew at each call, so a poll sees the present state and not the one at
  // the start.
  const run = () => control.records.webRuns.where({ recordId: request.recordId }).first();
  await openWebRun(page, service, run()?.id ?? '');
  const record = () => control.records.testRecords.find(request.recordId);
  return { page, control, run, record, ...shellOf(page) };
}

test('a run is judged by its pictures, and its results come into the record once', async () => {
  const { page, control, record, button } = await followOwnRun();
  const picture = page.getByRole('img', { name: 'Saved screenshots' });
  await page.getByText('Approve the result, then select steps to apply.').waitFor();
  // `naturalWidth` stays 0 while an image is loading or when it is broken, so a positive width
  // proves that the picture arrived.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);

  await page.getByRole('textbox', { name: /^Review comment/ }).fill('Seen it');
  // The double click tries to send the decision twice; the count at the end of the test expects a
  // single request.
  await button('Save review decision').dblclick();
  await page.getByText('Approved · v1').waitFor();
  // Approval alone leaves the record untouched. It becomes `SUCCESS` only after the step results
  // are applied.
  expect(record()?.status).toBe('PENDING');
  // Each ticked step counts in the name of the next button: three steps give "Apply 3 selected
  // step results".
  for (const step of await page.getByRole('checkbox', { name: /^Step/ }).all()) await step.check();
  await page.getByText('Overall result: Untested → Passed').waitFor();
  await button('Apply 3 selected step results').dblclick();
  await page.getByText('This run was already applied.').waitFor();
  expect(record()?.status).toBe('SUCCESS');
  const sent = (action: string) =>
    control.requests(`POST /api/projects/:projectId/automation-runs/:runId/${action}`).length;
  expect([sent('review'), sent('apply-result')]).toEqual([1, 1]);
});

test('a rejected run stays rejected when its reason follows, beside a failing service', async () => {
  const { page, control, button } = await followOwnRun();
  const decision = page.getByRole('combobox', { name: /^Review decision/ });
  const comment = page.getByRole('textbox', { name: /^Review comment/ });
  await decision.click();
  await page.getByRole('option', { name: 'Rejected' }).click();
  await button('Save review decision').click();
  await page.getByText('Rejected · v1').waitFor();

  // The comment is typed before the service begins to fail, so that there is an unsaved draft to
  // lose.
  await comment.fill('The price is wrong');
  const recover = control.fail('GET /api/projects/:projectId/automation-runs/:runId/review', 503);
  // The event makes the page read the review again, which now fails with 503. The draft must
  // survive that error.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange', { bubbles: true })));
  await page.getByText(catalogs['webReview.loadError'].en).waitFor();
  expect(await comment.inputValue()).toBe('The price is wrong');
  // The failure has to end before the save. The same decision, now with its reason, then becomes
  // version 2.
  recover();
  await button('Save review decision').click();
  await page.getByText('Rejected · v2').waitFor();
});

test('a run that its site has blocked says which address the environment lacks', async () => {
  const page = '<h1>Where to find us</h1><img src="https://fonts.example/css?key=1">';
  // `using` closes the site when the test leaves this scope, also after a failure.
  using site = await startSite({ '/pier': page });
  const service = await startService({ testedSite: site.origin });
  onTestFinished(() => service.stop());
  const { page: window } = await startApplication({ service, signedIn: 'seoyeon' });
  await window.getByRole('tab', { name: 'Settings' }).waitFor();
  const { request } = await readStart(service, '/pier');
  await allowLocalAddress(window, () => startWebRun(window, request));
  const { recordId } = request;
  await openWebRun(window, service, service.control.records.webRuns.where({ recordId }).first()?.id ?? '');
  await window.getByText(catalogs['webExecution.reason.origin'].en).first().waitFor();
  await window.getByText('Address that was refused: https://fonts.example', { exact: true }).waitFor();
});

test("a run in this computer's browser is stopped from its page", async () => {
  // However quick the browser is, the run doesn't end by itself before it is stopped.
  const isStopped = Promise.withResolvers<void>();
  const { page, run, button } = await followOwnRun(isStopped.promise);
  await page.getByText('PC runner active').waitFor();
  await button('Request stop').click();
  // The pattern accepts any status that begins with CANCEL, as the run need not have finished
  // stopping yet; the exact status is checked after the clean-up.
  await expect.poll(() => run()?.status).toMatch(/^CANCEL/);
  // Releases the held event replies only now that the stop is on record.
  isStopped.resolve();
  await page.getByText('Stopped', { exact: true }).first().waitFor();
  await expect.poll(() => run()?.cleanupConfirmed).toBe(true);
  expect(run()?.status).toBe('CANCELLED');
});
