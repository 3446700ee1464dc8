import type { Locator, Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import type { StartOptions } from '../harness/application.ts';
import { startApplication } from '../harness/start-application.ts';

declare const pressed: KeyboardEvent;

const undo = 'Control+z';
const redo = 'Control+Shift+z';

async function openCanvas(options: StartOptions = { signedIn: 'seoyeon' }) {
  const { page, service } = await startApplication(options);
  await shellOf(page).tab('Workspace').click();
  const canvas = page.locator('.vostrel-design-canvas');
  const nodes = canvas.locator('.react-flow__node');
  await nodes.nth(1).waitFor();
  // Until then the view follows the pictures that come, and the designs grow and move under the pointer.
  await canvas.dispatchEvent('pointerdown');
  await expect.poll(() => canvas.locator('.vostrel-design-node__placeholder').count()).toBe(0);
  const ids = await nodes.evaluateAll((all) => all.map((node) => node.getAttribute('data-id') ?? ''));
  const { records } = service.control;
  const [id = ''] = ids;
  const { projectId = '' } = records.designs.find(id) ?? {};
  return {
    page,
    service,
    canvas,
    projectId,
    ids,
    id,
    node: (designId: string) => canvas.locator(`.react-flow__node[data-id="${designId}"]`),
    title: () => records.designs.find(id)?.title,
    place: (designId = id) => records.designPlaces.where({ designId }).first(),
    lines: () => records.designConnections.where({ projectId }).all(),
  };
}

async function drag(page: Page, from: Locator, by: number): Promise<void> {
  const box = await from.boundingBox();
  if (!box) throw new Error('Nothing to drag');
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + by, y + by, { steps: 5 });
  await page.mouse.up();
}

async function connect(page: Page, from: Locator, to: Locator): Promise<void> {
  const [start, end] = await Promise.all([
    from.locator('[data-handleid="b-s"]').boundingBox(),
    to.locator('[data-handleid="b-t"]').boundingBox(),
  ]);
  if (!start || !end) throw new Error('The designs have no handles');
  // From afar a hand hardly meets the middle.
  await page.mouse.move(start.x + start.width / 2 + 3, start.y + start.height / 2 - 2);
  await page.mouse.down();
  await page.mouse.move(end.x + end.width / 2, end.y + end.height / 2, { steps: 8 });
  await page.mouse.up();
}

/** Keys are passed over while something is being saved, so a user presses them again until the canvas takes them. */
async function press(page: Page, keys: string): Promise<void> {
  await page.evaluate(() =>
    window.addEventListener('keydown', (event) => Object.assign(window, { pressed: event })),
  );
  await vi.waitFor(async () => {
    await page.keyboard.press(keys);
    expect(await page.evaluate(() => pressed.defaultPrevented)).toBe(true);
  });
}

async function pressUntil(page: Page, keys: string, isDone: () => void): Promise<void> {
  await press(page, keys);
  await vi.waitFor(isDone);
}

test('what was arranged, resized and renamed is undone and redone in order', async () => {
  const { page, node, id, title, place } = await openCanvas();
  const [formerTitle, former] = [title(), place()];
  await drag(page, node(id).locator('.vostrel-design-node__frame'), 60);
  await vi.waitFor(() => expect(place()?.canvasX).not.toBe(former?.canvasX));
  const moved = place()?.canvasX;
  await node(id).getByRole('slider').focus();
  await page.keyboard.press('ArrowRight');
  await vi.waitFor(() => expect(place()?.nodeSize).not.toBe(former?.nodeSize));
  const resized = place()?.nodeSize;
  await node(id).locator('button.vostrel-design-node__title').click();
  await page.keyboard.type('Front door');
  await page.keyboard.press('Enter');
  await vi.waitFor(() => expect(title()).toBe('Front door'));

  await pressUntil(page, undo, () => expect(title()).toBe(formerTitle));
  await pressUntil(page, undo, () => expect(place()?.nodeSize).toBe(former?.nodeSize));
  expect(place()?.canvasX).toBe(moved);
  await pressUntil(page, undo, () => expect(place()?.canvasX).toBe(former?.canvasX));
  await pressUntil(page, redo, () => expect(place()?.canvasX).toBe(moved));
  await pressUntil(page, redo, () => expect(place()?.nodeSize).toBe(resized));
  await pressUntil(page, redo, () => expect(title()).toBe('Front door'));
});

test('a connection is drawn, undone and redone', async () => {
  const { page, node, ids, lines } = await openCanvas();
  const before = lines();
  const isJoined = (a = '', b = '') =>
    before.some((line) => line.sourceDesignId === a && line.targetDesignId === b);
  const [from = '', to = ''] = [ids[0], ids.slice(2, 4).find((other) => !isJoined(ids[0], other))];
  await connect(page, node(from), node(to));
  const drawn = () => lines().find((line) => line.sourceDesignId === from && line.targetDesignId === to);
  await vi.waitFor(() => expect(drawn()).toBeDefined());
  const firstId = drawn()?.id;

  await pressUntil(page, undo, () => expect(drawn()).toBeUndefined());
  await pressUntil(page, redo, () => expect(drawn()).toBeDefined());
  expect(drawn()?.id).not.toBe(firstId);
  expect(lines()).toHaveLength(before.length + 1);
});

test("undo keeps a colleague's title and still takes back one's own move", async () => {
  const { page, service, node, id, projectId, title, place } = await openCanvas();
  const former = place()?.canvasX;
  await drag(page, node(id).locator('.vostrel-design-node__frame'), 60);
  await vi.waitFor(() => expect(place()?.canvasX).not.toBe(former));
  await node(id).locator('button.vostrel-design-node__title').click();
  await page.keyboard.type('Mine');
  await page.keyboard.press('Enter');
  await vi.waitFor(() => expect(title()).toBe('Mine'));

  const expectedUpdatedAt = service.control.records.designs.find(id)?.updatedAt;
  const body = { projectId, title: 'Theirs', expectedUpdatedAt };
  expect((await service.control.as('seoyeon', 'PATCH', `/api/designs/${id}`, body)).status).toBe(200);
  const refusal = page.getByRole('dialog');
  await press(page, undo);
  await refusal.waitFor();
  expect(title()).toBe('Theirs');
  await refusal.getByRole('button').last().click();
  await refusal.waitFor({ state: 'hidden' });
  await pressUntil(page, undo, () => expect(place()?.canvasX).toBe(former));
  expect(title()).toBe('Theirs');
});

test('a connection is restyled by keyboard, undone and redone', async () => {
  const { page, canvas, lines } = await openCanvas();
  const types = () => lines().map(({ lineType }) => lineType);
  const former = types();
  await canvas.getByRole('group', { name: ' → ' }).first().press('Enter');
  const lineType = page.getByRole('combobox', { name: 'Line type' });
  await lineType.press('ArrowDown');
  await page.getByRole('option', { name: 'Straight' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).press('Enter');
  await vi.waitFor(() => expect(types()).not.toEqual(former));
  const restyled = types();
  await lineType.waitFor({ state: 'hidden' });

  await pressUntil(page, undo, () => expect(types()).toEqual(former));
  await pressUntil(page, redo, () => expect(types()).toEqual(restyled));
});

test('a connection is restyled and deleted by mouse', async () => {
  const { page, canvas, lines } = await openCanvas();
  const former = lines();
  const point = async () => {
    const band = canvas.locator('.react-flow__edge-interaction').first();
    const [x, y] = await band.evaluate((path: SVGPathElement) => {
      const middle = path.getPointAtLength(path.getTotalLength() / 2);
      const onScreen = middle.matrixTransform(path.getScreenCTM() ?? undefined);
      return [onScreen.x, onScreen.y] as const;
    });
    await page.mouse.move(x, y);
  };
  const buttons = canvas.locator('.vostrel-design-edge__toolbar');
  await point();
  await buttons.getByRole('button', { name: 'Connection style' }).click();
  await page.getByRole('combobox', { name: 'Line type' }).click();
  await page.getByRole('option', { name: 'Straight' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await vi.waitFor(() => expect(lines()).not.toEqual(former));
  await buttons.waitFor({ state: 'hidden' });

  await page.mouse.move(0, 0);
  await point();
  await buttons.getByRole('button', { name: 'Delete connection' }).click();
  await vi.waitFor(() => expect(lines()).toHaveLength(former.length - 1));
});

test('colleagues move designs side by side, and only who moves the same one at once is asked', async () => {
  const mine = await openCanvas();
  const theirs = await openCanvas({ signedIn: 'haruto', service: mine.service });
  const [first = '', second = ''] = mine.ids;
  const frame = (window: typeof mine, id: string) => window.node(id).locator('.vostrel-design-node__frame');
  const placeOnScreen = async (window: typeof mine, id: string) =>
    /translate\([^)]*\)/.exec((await window.node(id).getAttribute('style')) ?? '')?.[0];
  const xOf = (id: string) => mine.place(id)?.canvasX;
  const before = [xOf(first), xOf(second)];

  // Not as far as the second one, which it would cover.
  await drag(mine.page, frame(mine, first), 20);
  await vi.waitFor(() => expect(xOf(first)).not.toBe(before[0]));
  mine.service.control.fail('PATCH /api/designs/:designId', 503, undefined, { times: 1 });
  await drag(theirs.page, frame(theirs, second), 60);
  await vi.waitFor(() => expect(xOf(second)).not.toBe(before[1]));
  await vi.waitFor(async () => {
    expect(await placeOnScreen(theirs, first)).toBe(await placeOnScreen(mine, first));
  });

  const chosen = xOf(second);
  await drag(mine.page, frame(mine, second), 30);
  await mine.page.getByText('Somebody else has moved or resized this design meanwhile.').waitFor();
  expect(xOf(second)).toBe(chosen);
  await vi.waitFor(async () => {
    expect(await placeOnScreen(mine, second)).toBe(await placeOnScreen(theirs, second));
  });
  await mine.page.getByRole('button', { name: 'Keep mine' }).click();
  await vi.waitFor(() => expect(xOf(second)).not.toBe(chosen));
});
