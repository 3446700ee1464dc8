/*
 * Drives the milestone overview as a list and as a board, and compares what the page shows with
 * what the service has stored. The tests start the application, open the Milestones tab and then
 * disturb the service through its control: a colleague changes a status first, or a route fails
 * until it is restored. What matters is the order, since the page must still show the old state
 * when the user acts on it. After that the tests check that a refusal overwrites nothing and that
 * the user can go on from there.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { startApplication } from '../harness/start-application.ts';
import { fillUpMilestones } from './many-milestones.fixture.ts';

/**
 * The id under which the service keeps the milestone that the tests find on the page by its 2.4.
 */
const beds = 'mil_beds';

async function openMilestones(page: Page, view: 'List' | 'Kanban') {
  await page.getByRole('tab', { name: 'Milestones' }).click();
  // Finished milestones have to be in view as well, since the tests look for them in the Done
  // column and in the list. The force option skips Playwright's checks of whether the switch can
  // be acted on.
  await page.getByRole('switch', { name: 'Open only' }).uncheck({ force: true });
  await page.locator('label', { hasText: view }).click();
}

/** The widget kit takes a press for a drag only once the pointer has moved on. */
async function drag(page: Page, card: Locator, column: Locator) {
  await card.hover();
  await page.mouse.down();
  // The box is null for a column that is not visible. Stopping here gives a clearer failure than a
  // drop at a wrong place would.
  const box = await column.boundingBox();
  if (!box) throw new Error('The column is not in sight');
  // Five intermediate moves lead to the middle of the column instead of a single jump, which gives
  // the kit the movement it waits for.
  await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2, { steps: 5 });
  await page.mouse.up();
}

test('a card dropped into another column changes its status, and is not opened by the way', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const status = () => service.control.records.milestones.find(beds)?.status;
  const column = (name: string) => page.getByRole('region', { name, exact: true });
  const cardIn = (name: string) => column(name).getByRole('button', { name: /2\.4/ });
  await openMilestones(page, 'Kanban');
  await column('Done').getByRole('button').waitFor();

  // A colleague was quicker.
  const change = { status: 'PENDING', expectedStatus: 'TESTING' };
  // The page still has the card under Testing, so the drop that follows starts from a status that
  // is no longer the stored one.
  await service.control.as('haruto', 'PATCH', `/api/milestones/${beds}?projectId=prj_dalmuri`, change);
  await drag(page, cardIn('Testing'), column('Done'));
  await page.getByRole('dialog').getByRole('button', { name: 'Got it' }).click();
  // The dialog has to be gone before the pointer is used again, or it could take the next press
  // meant for the card.
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await cardIn('Pending').waitFor();
  // The refused drop has stored nothing: the colleague's status stands, and the card has moved to
  // it.
  expect(status()).toBe('PENDING');

  await drag(page, cardIn('Pending'), column('Done'));
  await cardIn('Done').waitFor();
  expect(status()).toBe('DONE');

  // By keyboard the card is reopened, and keeps the focus.
  await cardIn('Done').focus();
  await page.keyboard.press('Space');
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('Space');
  await cardIn('Testing').waitFor();
  expect(status()).toBe('TESTING');
  await page.keyboard.press('Enter');
  // Enter was pressed without focusing the card again, so the board disappears only if the card
  // kept the focus through its move. It also shows that opening a card still works after a drag by
  // keyboard.
  await column('Testing').waitFor({ state: 'detached' });
});

test('a status chosen in the list asks for a reason, and a refusal leaves the reason as it was written', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { milestones, milestoneChanges } = service.control.records;
  await openMilestones(page, 'List');
  await page.getByRole('combobox', { name: /2\.4/ }).selectOption('Done');
  // Only a dialog with a text field counts, which keeps the one asking for the reason apart from
  // the notice that is confirmed with Got it.
  const dialog = page.getByRole('dialog').filter({ has: page.getByRole('textbox') });
  await dialog.getByRole('textbox').fill('Ready for the store');

  // A colleague was quicker.
  const change = { status: 'PENDING', expectedStatus: 'TESTING' };
  await service.control.as('haruto', 'PATCH', `/api/milestones/${beds}?projectId=prj_dalmuri`, change);
  await dialog.getByRole('button', { name: 'Complete' }).click();
  await page.getByRole('button', { name: 'Got it' }).click();
  expect(milestones.find(beds)?.status).toBe('PENDING');
  // The dialog must name the new starting status before Complete is pressed again. The second
  // attempt then goes from PENDING to DONE, as the stored change below confirms.
  await dialog.getByText('Pending').waitFor();
  await dialog.getByRole('button', { name: 'Complete' }).click();
  await dialog.waitFor({ state: 'hidden' });
  expect(milestoneChanges.where({ milestoneId: beds }).all()).toContainEqual(
    expect.objectContaining({ fromStatus: 'PENDING', toStatus: 'DONE', reason: 'Ready for the store' }),
  );
});

test('the list goes on below its end, and so it does after a page that failed', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  fillUpMilestones(service, 45);
  await openMilestones(page, 'List');
  const cards = page.getByRole('link', { name: /^(Milestone|2\.|Lock)/ });
  // Of the 45 milestones only 20 are there at first; the other 25 depend on scrolling.
  await vi.waitFor(async () => expect(await cards.count()).toBe(20));
  const restore = service.control.fail('GET /api/milestones', 500);
  await cards.last().scrollIntoViewIfNeeded();
  const retry = page.getByRole('button', { name: 'Try again' });
  // Said from the first failed attempt on; a click counts after the last.
  await retry.and(page.locator('[data-loading]')).waitFor();
  await retry.and(page.locator(':enabled')).waitFor();
  // A page that failed to load must not take away the 20 cards that were already there.
  expect(await cards.count()).toBe(20);
  // In this order: a list that recovers by itself would put a card under the pointer.
  await retry.click();
  restore();
  await vi.waitFor(async () => {
    // Scrolling is repeated within the poll because newly loaded cards push the end of the list
    // further down.
    await cards.last().scrollIntoViewIfNeeded();
    expect(await cards.count()).toBe(45);
  });
});

test('when the milestones and their number have failed, one button reads both again', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const restore = service.control.fail('GET /api/milestones', 500);
  await page.getByRole('tab', { name: 'Milestones' }).click();
  const retry = page.getByRole('main').getByRole('button', { name: 'Try again' });
  // A click counts after the last attempt.
  await retry.and(page.locator(':not([data-loading])')).waitFor();
  // Both readings have failed, yet there is a single button. After its one click the milestone and
  // the total must both appear.
  expect(await retry.count()).toBe(1);
  restore();
  await retry.click();
  await page.getByRole('link', { name: /^2\.4/ }).waitFor();
  await page.getByText(/^\d+ milestones in total$/).waitFor();
});

test('the archive of a finished milestone leads from its flow to what was tested', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await openMilestones(page, 'List');
  await page.getByRole('button', { name: '乗船券', exact: true }).click();
  const drawer = page.getByRole('dialog');
  await drawer.getByRole('button', { name: /予約が済むとすぐに/ }).click();
  await drawer.getByText('港の改札').waitFor();
  // No element is named for these presses: Enter goes to whatever has the focus after the click,
  // and leads on through the flow to Welcome.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await drawer.getByRole('button', { name: 'Welcome' }).waitFor();
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'hidden' });

  const { flowChartSnapshotId: id } = service.control.records.milestones.find('mil_offline') ?? {};
  const archive = `GET /api/projects/prj_dalmuri/flow-chart-snapshots/${id}`;
  service.control.fail(archive, 404, 'api.error.flowChart.notFound');
  // Counted beforehand because the archive may already have been requested, so only the difference
  // says anything about the next opening.
  const before = service.control.requests(archive).length;
  await page.getByRole('button', { name: 'Completion record', disabled: false }).click();
  await drawer.getByText('deleted or no longer exists').waitFor();
  await drawer.getByRole('button', { name: 'Close' }).last().click();
  await drawer.waitFor({ state: 'hidden' });
  // One request more and no further one: an archive that is reported as not found is not asked for
  // again.
  expect(service.control.requests(archive).length).toBe(before + 1);
});
