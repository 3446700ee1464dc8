/*
 * Drives the design canvas in a page and checks which designs are in sight, where they lie and how
 * the view is panned and zoomed. Each test starts its own application, prepares places or designs
 * directly in the service's records, and reads the canvas through the functions that openCanvas
 * returns. Those functions read the page anew at each call, so they can be polled while the view
 * is still moving. Where records change after the page has loaded, a reload comes before the
 * canvas is judged.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const projectId = 'prj_dalmuri';

async function openCanvas(page: Page) {
  await shellOf(page).tab('Workspace').click();
  const canvas = page.locator('.vostrel-design-canvas');
  const frames = canvas.locator('.vostrel-design-node__frame');
  await frames.first().waitFor();
  return {
    canvas,
    /** The titles of the designs on the canvas that can be seen in it at least in part. */
    seen: async () => {
      const area = await canvas.boundingBox();
      if (!area) throw new Error('There is no canvas');
      return frames.evaluateAll((all, { x, y, width, height }) => {
        const isSeen = (frame: Element) => {
          const { left, right, top, bottom } = frame.getBoundingClientRect();
          // A frame that merely touches the edge does not count: on a canvas from x 300 to 1100, a
          // frame whose left side is at 1100 is out, and one at 1099 is in.
          return right > x && left < x + width && bottom > y && top < y + height;
        };
        return all.filter(isSeen).map((frame) => frame.getAttribute('title'));
      }, area);
    },
    count: () => frames.count(),
    // Sorted by id, so that two readings can be compared even if the nodes come back in another
    // order in the document.
    places: () =>
      canvas
        .locator('.react-flow__node')
        .evaluateAll((all) => all.map((node) => `${node.dataset.id} ${node.style.transform}`).toSorted()),
    view: () => canvas.locator('.react-flow__viewport').getAttribute('style'),
  };
}

test('a filter brings its designs into view, follows its tag, and leaves all others in their places', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { records } = control;
  // Takes the stored places of the fourth and fifth entries away, so the comparison at the end
  // also covers designs that have no place in the records.
  for (const place of records.designPlaces.where({ projectId }).all().slice(3, 5))
    records.designPlaces.remove(place);
  const { canvas, seen, count, places, view } = await openCanvas(page);
  const all = await count();
  const before = await places();
  const { button } = shellOf(page);
  // Zooming in far first means that the filter has to move the view itself to get its designs in
  // sight.
  for (const _ of Array(6)) await button('Zoom in').click();

  await button('Tag filter').click();
  await page.getByRole('button', { name: 'booking', exact: true }).click();
  await expect.poll(count).toBeLessThan(all);
  await expect.poll(async () => (await seen()).length).toBe(await count());
  await page.keyboard.press('Escape');
  const filtered = await count();

  const tag = records.tags.where({ projectId, name: 'booking' }).first();
  // Someone else renames the tag while the filter is on. After the reload the filter must carry
  // the new name and match as many designs as before, so it cannot hang on the old name.
  const change = { name: 'reservation', expectedUpdatedAt: tag?.updatedAt };
  expect(
    (await control.as('haruto', 'PATCH', `/api/projects/${projectId}/tags/${tag?.id}`, change)).status,
  ).toBe(200);
  await page.reload();
  await button('Remove reservation filter').waitFor();
  expect(await count()).toBe(filtered);

  await canvas.dispatchEvent('pointerdown');
  await button('Zoom in').click();
  // Pan and zoom as one string, kept before the details open, since going back has to restore
  // exactly this view.
  const left = await view();
  await canvas.getByRole('button', { name: 'View details' }).first().press('Enter');
  await button('Back').last().click();
  await expect.poll(view).toBe(left);

  await button('Clear all').click();
  await expect.poll(count).toBe(all);
  await expect.poll(places).toEqual(before);
});

test('what has come since the workspace was last used is in sight whenever it opens, and all designs can be', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { count } = await openCanvas(page);
  const before = await count();
  await shellOf(page).tab('Test cases').click();
  const { designs, designPlaces } = service.control.records;
  const titles = ['Harbour', 'Deck', 'Lounge'];
  for (const [index, title] of titles.entries()) {
    const design = { projectId, title, description: null, imageKey: null, imageUrl: null, updatedById: null };
    const { id } = designs.add({ ...design, createdById: 'usr_emma' });
    // Puts the three in one row at x 0, 400 and 800, at y 4000.
    const place = { canvasX: index * 400, canvasY: 4000, nodeSize: null };
    designPlaces.add({ id, projectId, designId: id, ...place });
  }
  // A mere look changes nothing.
  for (const _ of Array(2)) {
    await page.reload();
    await expect.poll((await openCanvas(page)).seen).toEqual(titles);
  }
  const { seen } = await openCanvas(page);
  // Moves one design far out to x 60,000, so that showing all of them takes a much wider view than
  // before.
  const [last] = designPlaces.where({ projectId }).all().slice(-1);
  if (last) designPlaces.change(last, { canvasX: 60_000 });
  await page.reload();
  await openCanvas(page);
  await shellOf(page).button('Show all').click();
  await expect.poll(async () => (await seen()).length).toBe(before + titles.length);

  // However small a design is, its mark hides none of the others.
  const deck = page.locator('.vostrel-design-node__frame[title=Deck]');
  await deck.press('Enter');
  // A missing box becomes NaN, which is never less than or equal to anything, so an absent mark or
  // frame fails the comparison.
  const widthOf = async (place: typeof deck) => (await place.boundingBox())?.width ?? Number.NaN;
  const mark = page.locator('.vostrel-design-node__mark');
  expect(await widthOf(mark)).toBeLessThanOrEqual(await widthOf(deck));
});

test('designs that lie too far apart for one view leave none empty', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { designPlaces } = service.control.records;
  const [far, absurd] = designPlaces.where({ projectId }).all();
  if (!far || !absurd) throw new Error('The sample has no places');
  designPlaces.change(far, { canvasX: 900_000, canvasY: -900_000 });
  designPlaces.change(absurd, { canvasX: 1e300, canvasY: 0, nodeSize: 1e9 });
  const { canvas, seen } = await openCanvas(page);
  await expect.poll(async () => (await seen()).length).toBeGreaterThan(5);
  // The wheel turns wherever the pointer is, so the pointer has to be over the canvas first.
  await canvas.hover();
  await page.mouse.wheel(20_000, 20_000);
  await expect.poll(seen).toEqual([]);
  await shellOf(page).button('Show all').click();
  await expect.poll(async () => (await seen()).length).toBeGreaterThan(5);
});
