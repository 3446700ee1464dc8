import { chooseLargeImages } from '../../e2e/designs/large-images.fixture.ts';
import { fillUpDesigns } from '../../e2e/designs/many-designs.fixture.ts';
import { openApplication } from '../../e2e/harness/application.ts';
import { addPicture, fileReference } from '../service/resources/stored-files.ts';
import type { Service } from '../service/service.ts';
import type { Figure } from './figure.ts';
import { watchStandstills } from './standstills.ts';

const count = 50;
const designCount = 1000;
const lateMs = 80;
const rounds = 5;

export async function measure(): Promise<Figure[]> {
  return [await measureStandstill(), await measureFirstPictures()];
}

/** How soon a long list shows the pictures that are in sight, with a service far away. */
async function measureFirstPictures(): Promise<Figure> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
    fillUpDesigns(service, designCount);
    givePictures(service);
    service.control.delay('GET /api/file', lateMs);
    await page.getByRole('tab', { name: 'Test cases' }).click();
    await page.getByRole('button', { name: 'Create with AI', exact: true }).click();
    await page.getByRole('button', { name: 'Choose designs', exact: true }).click();
    const list = page.getByRole('dialog').getByText('List', { exact: true });
    await page.getByRole('dialog').locator('.vostrel-design-node__image').first().waitFor();
    times.push(await list.evaluate(timeToPictures));
    await stop();
  }
  // Whatever else the machine does can only make a round worse.
  const value = Math.min(...times);
  return { name: `Pictures in sight in a list of ${designCount} designs`, value, limit: 500, unit: 'ms' };
}

/** Each design gets a picture of its own, as one address would do for all otherwise. */
function givePictures({ control }: Service): void {
  const { designs, files, fileContents } = control.records;
  for (const design of designs.where({ projectId: 'prj_dalmuri' }).all()) {
    const fileId = files.where({ key: design.imageKey ?? '' }).first()?.id;
    const bytes = Buffer.from(fileContents.where({ fileId }).first()?.base64 ?? '', 'base64');
    const project = { id: design.projectId };
    const { key } = addPicture(control.records, project, design.createdById, 'image/png', bytes);
    designs.change(design, { imageKey: key, imageUrl: fileReference(key) });
  }
}

/** Opens the list, goes to its end, and waits until each picture there has come. */
async function timeToPictures(list: HTMLElement | SVGElement): Promise<number> {
  const frame = () => new Promise(requestAnimationFrame);
  const start = performance.now();
  (list as HTMLElement).click();
  while (!document.querySelector('.vostrel-testcase-design-picker__card')) await frame();
  const area = document.querySelector('.vostrel-testcase-design-picker__preview');
  for (;;) {
    // Heights are estimated until the rows are drawn.
    area?.scrollTo(0, area.scrollHeight);
    await frame();
    const { top = 0, bottom = 0 } = area?.getBoundingClientRect() ?? {};
    const pictures = [...(area?.querySelectorAll('img') ?? [])].filter((picture) => {
      const place = picture.getBoundingClientRect();
      return place.bottom > top && place.top < bottom;
    });
    if (pictures.length > 0 && pictures.every(({ naturalWidth }) => naturalWidth > 0))
      return performance.now() - start;
  }
}

/** How long the window stands still at most while many large images become designs. */
async function measureStandstill(): Promise<Figure> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  const { files } = service.control.records;
  const wanted = files.where({}).count() + count;
  await chooseLargeImages(page, count);
  const gaps = await page.evaluateHandle(watchStandstills);
  while (files.where({}).count() < wanted) await page.waitForTimeout(200);
  const value = Math.max(...(await gaps.jsonValue()));
  await stop();
  return {
    name: `Longest standstill while ${count} images of 12 MB are added`,
    value,
    limit: 100,
    unit: 'ms',
  };
}
