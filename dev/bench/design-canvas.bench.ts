import type { Locator, Page } from 'playwright-core';
import { fillUpDesigns } from '../../e2e/designs/many-designs.fixture.ts';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Service } from '../service/service.ts';
import { type Figure, timed } from './figure.ts';
import { watchFrames } from './frame-times.ts';
import { readPageMemory } from './page-memory.ts';
import { watchWork } from './page-work.ts';

const count = 1000;
const rounds = 3;
const tagName = 'few';
const tagged = 7;

/** How quickly a large canvas is there, and how smoothly it moves. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  fillUpDesigns(service, count);
  addSmallTag(service);
  const tab = (name: string) => page.getByRole('tab', { name });
  const show = () =>
    timed(async () => {
      await tab('Workspace').click();
      await page.locator('.vostrel-design-node__image:not([style*="hidden"])').first().waitFor();
    });

  const first = await show();
  await tab('Test cases').click();
  await page.getByRole('tree').first().waitFor();
  const again = await show();
  const pans: number[] = [];
  const zooms: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    pans.push(await turnWheel(page, false));
    zooms.push(await turnWheel(page, true));
  }
  const filtering = await filterByTag(page);
  const memory = await readPageMemory(page);
  await stop();
  const named = `of a canvas with ${count} designs`;
  return [
    { name: `First picture ${named}`, value: first, limit: 1500, unit: 'ms' },
    { name: `First picture ${named}, again`, value: again, limit: 300, unit: 'ms' },
    // Whatever else the machine does can only make a round worse.
    { name: `Mean frame of a pan ${named}`, value: Math.min(...pans), limit: 20, unit: 'ms/frame' },
    { name: `Mean frame of a zoom ${named}`, value: Math.min(...zooms), limit: 20, unit: 'ms/frame' },
    {
      name: `Choosing a tag that leaves ${tagged} designs ${named}`,
      value: filtering,
      limit: 100,
      unit: 'ms',
    },
    { name: `Memory ${named}`, value: memory, limit: 500, unit: 'MB' },
  ];
}

function addSmallTag({ control }: Service): void {
  const { designs, designTags, tags } = control.records;
  const projectId = 'prj_dalmuri';
  const tag = tags.add({ projectId, name: tagName, createdById: 'usr_seoyeon' });
  for (const { id } of designs.where({ projectId }).all().slice(-tagged))
    designTags.add({ projectId, designId: id, tagId: tag.id });
}

/** Ticks and unticks the tag, and answers the shortest of the ways to the few designs that carry it. */
async function filterByTag(page: Page): Promise<number> {
  await page.getByRole('button', { name: 'Tag filter' }).last().click();
  const row = page.getByRole('button', { name: tagName, exact: true });
  await row.waitFor();
  const work = await watchWork(page);
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    times.push(await work(() => tick(row, tagged)));
    await tick(row, count);
    await page.waitForLoadState('networkidle');
  }
  return Math.min(...times);
}

async function tick(row: Locator, shown: number): Promise<void> {
  await row.evaluate((button) => (button as HTMLElement).click());
  await row
    .page()
    .locator('.vostrel-design-panel')
    .getByText(shown.toLocaleString('en'), { exact: true })
    .waitFor();
}

/** With the control key it zooms, as a pinch does. */
async function turnWheel(page: Page, isZoom: boolean): Promise<number> {
  await page.locator('.vostrel-design-canvas').hover();
  if (isZoom) await page.keyboard.down('Control');
  const readSlowest = await watchFrames(page);
  for (let step = 0; step < 120; step += 1) await page.mouse.wheel(0, step % 60 < 30 ? -20 : 20);
  const slowest = await readSlowest();
  if (isZoom) await page.keyboard.up('Control');
  return slowest;
}
