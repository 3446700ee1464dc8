/*
 * Measures how many bytes of replies follow a small change in a large project whose two views have
 * both been visited before. Each reading covers the replies since the previous one, so the order
 * of steps decides which figure a request belongs to. A reading also waits until the requests have
 * stopped, which is how a change is known to be over.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Service } from '../service/service.ts';
import type { Figure } from './figure.ts';

const designCount = 1000;
const projectId = 'prj_large';

/** How much of a project with ten thousand test cases and a thousand designs is read again for a small change. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({
    service: { sample: 'large' },
    signedIn: 'seoyeon',
  });
  const designId = addDesigns(service);
  const testCase = page.locator('[data-testcase-id]').first();
  const design = page.locator(`.react-flow__node[data-id="${designId}"]`);
  const visitTestCases = async () => {
    await page.getByRole('tab', { name: 'Test cases' }).click();
    await testCase.waitFor();
  };
  const visitWorkspace = async () => {
    await page.getByRole('tab', { name: 'Workspace' }).click();
    await design.waitFor();
  };
  await visitTestCases();
  await visitWorkspace();
  // The sum is dropped on purpose: this call only moves the mark past everything the first visits
  // loaded.
  await readBytes(service);

  const figures: Figure[] = [];
  async function count(change: string, make: () => Promise<unknown>): Promise<void> {
    await make();
    figures.push({
      name: `Read again for ${change} of a large project`,
      value: (await readBytes(service)) / 1000,
      limit: 100,
      unit: 'kB',
    });
  }
  await count('a moved design', () => drag(page, designId));
  // This visit happens outside a count but after the last reading, so what it loads is part of the
  // figure for the changed test case.
  await visitTestCases();
  await count('a changed test case', async () => {
    await testCase.focus();
    await page.keyboard.press('F2');
    await page.keyboard.type('Renamed');
    await page.keyboard.press('Enter');
    await testCase.getByText('Renamed').waitFor();
  });
  await count('a second visit of the workspace', visitWorkspace);
  await stop();
  return figures;
}

/**
 * How many of a service's requests have been summed up already. A service without an entry counts
 * from its first request.
 */
const counted = new WeakMap<Service, number>();

/** The bytes of all replies since the last call, once the application has asked for nothing more for a while. */
async function readBytes(service: Service): Promise<number> {
  const requests = () => service.control.requests();
  // Ends once a whole second has brought no new request. With 12 requests noted and 14 after the
  // pause it goes round again; with 14 both times it stops. The start at -1 can't equal a length,
  // so there is at least one pause.
  for (let seen = -1; seen !== requests().length; await sleep(1000)) seen = requests().length;
  const fresh = requests().slice(counted.get(service) ?? 0);
  counted.set(service, requests().length);
  return fresh.reduce((sum, { replySize = 0 }) => sum + replySize, 0);
}

async function drag(page: Page, designId: string): Promise<void> {
  await page.locator(`.react-flow__node[data-id="${designId}"] .vostrel-design-node__frame`).hover();
  await page.mouse.down();
  await page.mouse.move(600, 500, { steps: 5 });
  await page.mouse.up();
}

/** Answers the one in the middle, which the canvas shows first. */
function addDesigns({ control }: Service): string {
  const { designs, designPlaces, projects } = control.records;
  const createdById = projects.find(projectId)?.userId ?? '';
  const ids = Array.from({ length: designCount }, (_, number) => {
    const text = { title: `Design ${number}`, description: null, imageUrl: null, imageKey: null };
    const { id } = designs.add({ ...text, projectId, createdById, updatedById: null });
    // Forty designs to a row: number 500 is in column 20 of row 12, at 6400 across and 7200 down.
    const place = { canvasX: (number % 40) * 320, canvasY: Math.floor(number / 40) * 600, nodeSize: null };
    designPlaces.add({ projectId, designId: id, ...place });
    return id;
  });
  // With 1000 designs this is the id at index 500.
  return ids[designCount / 2] ?? '';
}
