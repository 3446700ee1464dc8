/*
 * Measures the page's own work for showing a snapshot with thousands of test cases, closing it
 * again, and opening the page with its details. The large snapshot is written straight into the
 * service's records before its tab is opened. Every round starts and ends at the list of
 * snapshots, and the best round gives each figure.
 */
import { fillUpDesigns } from '../../e2e/designs/many-designs.fixture.ts';
import { openApplication } from '../../e2e/harness/application.ts';
import type { SnapshotTestCase } from '../service/records/archives.ts';
import { takeSnapshot } from '../service/resources/designs/snapshot-content.ts';
import type { Service } from '../service/service.ts';
import type { Figure } from './figure.ts';
import { watchWork } from './page-work.ts';

const rounds = 4;
const count = 5000;
const designCount = 1000;

/** How long the window stands still where a snapshot with many test cases is looked at. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  fillUpSnapshot(service);
  await page.getByRole('tab', { name: 'Snapshots' }).click();
  const work = await watchWork(page);
  const button = (name: string) => page.getByRole('button', { name }).first();
  // Found by its class, as looking for names among thousands of buttons would count, too.
  const testCase = page.locator('.vostrel-snapshots__case').first();

  const times = { opening: Infinity, closing: Infinity, page: Infinity };
  // Keeps the least work seen for each step, since other load can only add to it. Rounds of 180,
  // 150 and 170 ms leave 150.
  const note = async (what: keyof typeof times, action: () => Promise<unknown>) => {
    times[what] = Math.min(times[what], await work(action));
  };
  for (let round = 0; round < rounds; round += 1) {
    await note('opening', async () => {
      await button('View test cases').click();
      await testCase.waitFor();
    });
    await note('closing', async () => {
      await page.keyboard.press('Escape');
      // Waits until the test case has left the document, so that the work of removing thousands of
      // them is counted, too.
      await testCase.waitFor({ state: 'detached' });
    });
    await note('page', async () => {
      await button('View details').click();
      await testCase.waitFor();
    });
    // Outside of any note, so it isn't measured, but the next round needs the list with its
    // buttons again.
    await page.getByRole('main').getByRole('button', { name: 'Back', exact: true }).click();
  }
  await stop();
  const named = `${count} test cases of a snapshot`;
  return [
    { name: `Opening ${named}`, value: times.opening, limit: 200, unit: 'ms' },
    { name: `Closing ${named}`, value: times.closing, limit: 200, unit: 'ms' },
    {
      name: `Opening the page with ${named} and ${designCount} designs`,
      value: times.page,
      limit: 200,
      unit: 'ms',
    },
  ];
}

function fillUpSnapshot(service: Service): void {
  const { records } = service.control;
  const project = records.projects.find('prj_dalmuri');
  if (!project) throw new Error('The sample has no such project');
  // The designs must exist before they are queried below, or the snapshot would be taken without
  // them.
  fillUpDesigns(service, designCount);
  const designs = records.designs.where({ projectId: project.id }).all();
  const snapshot = takeSnapshot(records, project, { id: project.userId }, 'Large', designs, []);
  // Repeats the snapshot's own test cases until there are enough, each with an id of its own. If
  // it held 3, index 3 would take the first again as copy_4. It must hold at least one, or the
  // copies would consist of nothing but an id.
  const testCases = Array.from({ length: count }, (_, index) => ({
    ...(snapshot.testCases[index % snapshot.testCases.length] as SnapshotTestCase),
    id: `copy_${index + 1}`,
  }));
  records.snapshots.change(snapshot, { testCases });
}
