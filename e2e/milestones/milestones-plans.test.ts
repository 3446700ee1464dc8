/*
 * Works on the page of a single milestone, 2.5 Waiting list, while replies get lost or somebody
 * else changes the same milestone. Each test opens it through the same helper, starts an input,
 * and only then lets the service interfere, so that the form holds an outdated state when it is
 * sent. The stored records and the fields are compared afterwards: what was typed must survive a
 * failure, and what others have stored must not be overwritten unasked.
 */
import { expect, test, vi } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

/**
 * Leaves the page on the milestone's heading and hands back the application together with the
 * shell's button finder, so the tests need no navigation of their own.
 */
async function openMilestone() {
  const application = await startApplication({ signedIn: 'seoyeon' });
  const { page } = application;
  await shellOf(page).tab('Milestones').click();
  await page.getByText('2.5 Waiting list').click();
  await page.getByRole('heading', { name: '2.5 Waiting list' }).waitFor();
  return { ...application, button: shellOf(page).button };
}

test('a plan whose reply was lost is added once', async () => {
  const { page, service, button } = await openMilestone();
  // Only the first reply is lost. The page cannot tell whether the plan was stored, so the second
  // Create has to be recognised as the same request.
  service.control.loseReply('POST /api/test-plans', { times: 1 });
  await button('Add plan').click();
  await page.getByLabel('Plan name').fill(' Smoke ');
  await page.keyboard.press('Enter');
  await page.getByRole('alert').waitFor();
  expect(await page.getByLabel('Plan name').inputValue()).toBe(' Smoke ');
  await button('Create').click();
  await page.getByRole('cell', { name: /^Smoke/ }).waitFor();
  // The array also fixes the number, so a duplicate plan would fail. The blanks around the name
  // stay in the field after the failure, but are not stored.
  expect(service.control.records.testPlans.where({ milestoneId: 'mil_waiting' }).all()).toMatchObject([
    { title: 'Smoke', platform: 'ANDROID' },
  ]);
});

test('a milestone that somebody else completes takes no more plans, and is reopened with a reason', async () => {
  const { page, service, button } = await openMilestone();
  await button('Add plan').click();
  await page.getByLabel('Plan name').fill('Too late');
  const { projectId } = service.control.records.milestones.find('mil_waiting') ?? {};
  const path = `/api/milestones/mil_waiting?projectId=${projectId}`;
  const completion = { status: 'DONE', expectedStatus: 'PENDING' };
  // The status is checked because the rest of the test means nothing unless the milestone really
  // is completed at this point.
  expect((await service.control.as('seoyeon', 'PATCH', path, completion)).status).toBe(200);
  await page.keyboard.press('Enter');
  await page.getByText('after the milestone is completed').waitFor();
  await vi.waitFor(async () => expect(await button('Create').isDisabled()).toBe(true));
  expect(await page.getByLabel('Plan name').inputValue()).toBe('Too late');
  await page.keyboard.press('Escape');
  // The typed name is still in the form, so Escape asks before it is thrown away.
  await button('Discard changes').click();
  expect(await button('Add plan').isDisabled()).toBe(true);

  await button('Edit').click();
  await page.getByLabel('Milestone name').fill('2.5 Waiting');
  await page.getByRole('combobox', { name: 'Status' }).click();
  await page.getByRole('option', { name: 'Testing' }).click();
  await button('Save').click();
  await button('Cancel').click();
  // Save asks for a reason before the status changes. Cancelling that question leads back to the
  // form with the new name intact.
  expect(await page.getByLabel('Milestone name').inputValue()).toBe('2.5 Waiting');
  await button('Save').click();
  await page.getByLabel('Reason (optional)').fill('Completed by mistake');
  await button('Change status').click();
  await page.getByRole('cell', { name: 'Completed by mistake' }).waitFor();
  await page.getByRole('heading', { name: '2.5 Waiting', exact: true }).waitFor();
  expect(await button('Add plan').isEnabled()).toBe(true);
});

test('a milestone keeps what a colleague changes meanwhile, unless the user wants it otherwise', async () => {
  const { page, service, button } = await openMilestone();
  const { control } = service;
  const stored = () => control.records.milestones.find('mil_waiting');
  const changeElsewhere = (change: object) =>
    control.as('haruto', 'PATCH', '/api/milestones/mil_waiting?projectId=prj_dalmuri', change);
  await button('Edit').click();
  const title = page.getByLabel('Milestone name');
  await title.fill('2.5 Waiting');
  await changeElsewhere({ description: 'Theirs' });
  // One failure only: the first Enter ends in an alert and the second goes through with the same
  // input.
  control.fail('PATCH /api/milestones/mil_waiting', 503, undefined, { times: 1 });
  await title.press('Enter');
  await page.getByRole('alert').waitFor();
  await title.press('Enter');
  await title.waitFor({ state: 'hidden' });
  // Both changes are kept. Saving the title must not send back the description that the form was
  // opened with.
  expect(stored()).toMatchObject({ title: '2.5 Waiting', description: 'Theirs' });

  await button('Edit').click();
  await page.getByLabel('Description').fill('Mine');
  await changeElsewhere({ description: 'Theirs again' });
  await title.press('Enter');
  await page.getByRole('group', { name: 'Description' }).getByText('Theirs again').waitFor();
  // This time both have changed the same field, so nothing is stored until the user decides.
  expect(stored()?.description).toBe('Theirs again');
  await button('Keep mine').click();
  // Keep mine only settles the conflict; the description is stored by the Save that follows.
  await button('Save').click();
  await title.waitFor({ state: 'hidden' });
  expect(stored()?.description).toBe('Mine');
});
