import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { returnLater } from '../harness/return-later.ts';
import { startApplication } from '../harness/start-application.ts';

const patch = 'PATCH /api/designs/:designId';
const readings = ['', '/members', '/design-graph-snapshot', '/mapping-snapshot'];

async function openCanvas() {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { id = '', projectId = '' } = control.records.designs.where({ title: 'Departures' }).first() ?? {};
  const node = page.locator(`.react-flow__node[data-id="${id}"]`);
  await node.waitFor();
  const design = () => control.records.designs.find(id);
  const changeElsewhere = async (change: object) => {
    const body = { projectId, expectedUpdatedAt: design()?.updatedAt, ...change };
    expect((await control.as('haruto', 'PATCH', `/api/designs/${id}`, body)).status).toBe(200);
  };
  return { page, control, node, id, projectId, design, changeElsewhere };
}

/** As when a train leaves a tunnel: the network comes back, and the first readings fail. */
async function lookAgain(page: Page): Promise<void> {
  await page.evaluate(() => {
    document.dispatchEvent(new Event('visibilitychange'));
    window.dispatchEvent(new Event('focus'));
  });
}

test('a title on the canvas outlives the network, a refusal and a colleague', async () => {
  const { page, control, node, design, changeElsewhere } = await openCanvas();
  const title = node.locator('button.vostrel-design-node__title');
  await title.click();
  await page.keyboard.type('All dep', { delay: 20 });
  await page.context().setOffline(true);
  await page.keyboard.type('artures ', { delay: 20 });
  for (const path of readings)
    control.fail(`GET /api/projects/:projectId${path}`, 503, undefined, { times: 1 });
  await page.context().setOffline(false);
  await lookAgain(page);
  await page.keyboard.type('of today', { delay: 20 });
  await changeElsewhere({ description: 'Sorted by time' });
  control.fail(patch, 503, undefined, { times: 1 });
  await page.keyboard.press('Enter');
  await page.getByRole('alert').filter({ hasText: 'All departures of today' }).waitFor();
  expect(design()?.title).toBe('Departures');
  await shellOf(page).button('Try again').click();
  await expect.poll(() => design()?.title).toBe('All departures of today');
  expect(design()?.description).toBe('Sorted by time');

  // The canvas doesn't tell of it before the refusal.
  const news = Promise.withResolvers<void>();
  control.delay('GET /api/projects/:projectId/design-graph-snapshot', news.promise);
  await title.click();
  await changeElsewhere({ title: 'Theirs' });
  const sent = control.requests(patch).length;
  await page.keyboard.press('Enter');
  await title.click();
  await page.keyboard.type('Mine');
  await page.keyboard.press('Enter');
  news.resolve();
  await page.getByRole('alert').filter({ hasText: 'Theirs' }).waitFor();
  expect(control.requests(patch)).toHaveLength(sent + 1);
  expect(design()?.title).toBe('Theirs');
  await shellOf(page).button('Keep mine').click();
  await expect.poll(() => design()?.title).toBe('Mine');
});

test('a half-typed title outlives its design, which a colleague deletes', async () => {
  const { page, control, node, id } = await openCanvas();
  await node.locator('button.vostrel-design-node__title').click();
  await page.keyboard.type('All departures');
  control.records.designs.remove({ id });
  await returnLater(page);
  await page.getByRole('alert').filter({ hasText: 'All departures' }).waitFor();
  expect(await node.count()).toBe(0);
  await shellOf(page).button('Copy').waitFor();
  await shellOf(page).button('Close').click();
  expect(control.requests(patch)).toEqual([]);
});

test('tags that are ticked in quick succession are all given, but for the one that was refused', async () => {
  const { page, control, node, id } = await openCanvas();
  const names = () =>
    control.records.designTags
      .where({ designId: id })
      .all()
      .map(({ tagId }) => control.records.tags.find(tagId)?.name);
  control.fail(patch, 503, undefined, { times: 1 });
  await node.getByRole('button', { name: 'Open design menu' }).click();
  await page.getByRole('menuitem', { name: 'Edit tags' }).click();
  const ticks = page.getByRole('menuitemcheckbox', { checked: false });
  const free = await ticks.allInnerTexts();
  for (const name of free) await page.getByRole('menuitemcheckbox', { name, exact: true }).click();
  const [refused = '', ...others] = free;
  await page.getByRole('alert').filter({ hasText: refused }).waitFor();
  await expect.poll(names).toEqual(expect.arrayContaining(others));
  expect(names()).not.toContain(refused);
  await shellOf(page).button('Try again').click();
  await expect.poll(names).toContain(refused);
});

test('answers that come late take no keys from what is typed by then', async () => {
  const { page, control, node, projectId } = await openCanvas();
  const { button } = shellOf(page);
  const search = page.getByPlaceholder('Search test cases');
  const menuItem = (name: string) => page.getByRole('menuitem', { name });

  await node.getByRole('button', { name: 'Open design menu' }).click();
  await menuItem('Edit tags').click();
  await menuItem('Open tag editor').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByText('Departures').waitFor();
  const news = Promise.withResolvers<void>();
  const lines = page.locator('.react-flow__edge');
  await lines.first().waitFor({ state: 'attached' });
  control.delay('GET /api/projects/:projectId/design-graph-snapshot', news.promise);
  const { designConnections } = control.records;
  for (const line of designConnections.where({ projectId }).all()) designConnections.remove(line);
  await returnLater(page);
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await dialog.waitFor({ state: 'hidden' });
  await search.click();
  await page.keyboard.type('Choose');
  news.resolve();
  await lines.first().waitFor({ state: 'detached' });
  await page.keyboard.type(' the night');
  expect(await search.inputValue()).toBe('Choose the night');

  const refusal = Promise.withResolvers<void>();
  control.fail('POST /api/projects/:projectId/ai-design-connections', 400, undefined, {
    after: refusal.promise,
  });
  await button('Add design').click();
  await menuItem('Connect with AI').click();
  await button('Continue to confirmation').click();
  await button('Start connecting').click();
  await search.fill('');
  await page.keyboard.type('Choose');
  refusal.resolve();
  await button('Start connecting').waitFor();
  await page.keyboard.type(' your beds');
  expect(await search.inputValue()).toBe('Choose your beds');
});
