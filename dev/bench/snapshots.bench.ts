import { openApplication } from '../../e2e/harness/application.ts';
import type { Service } from '../service/service.ts';
import type { Figure } from './figure.ts';
import { watchWork } from './page-work.ts';

const rounds = 4;
const count = 5000;

/** How long the window stands still where a snapshot with many test cases is looked at. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  fillUpSnapshot(service);
  await page.getByRole('tab', { name: 'Snapshots' }).click();
  const work = await watchWork(page);
  const button = (name: string) => page.getByRole('button', { name });
  const firstTestCase = button('Test case 1 ').first();

  const times = { opening: Infinity, closing: Infinity, page: Infinity };
  const note = async (what: keyof typeof times, action: () => Promise<unknown>) => {
    times[what] = Math.min(times[what], await work(action));
  };
  for (let round = 0; round < rounds; round += 1) {
    await note('opening', async () => {
      await button('View test cases').click();
      await firstTestCase.waitFor();
    });
    await note('closing', async () => {
      await page.keyboard.press('Escape');
      await firstTestCase.waitFor({ state: 'detached' });
    });
    await note('page', async () => {
      await button('View details').click();
      await firstTestCase.waitFor();
    });
    await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  }
  await stop();
  const named = `${count} test cases of a snapshot`;
  return [
    { name: `Opening ${named}`, value: times.opening, limit: 200, unit: 'ms' },
    { name: `Closing ${named}`, value: times.closing, limit: 200, unit: 'ms' },
    { name: `Opening the page with ${named}`, value: times.page, limit: 200, unit: 'ms' },
  ];
}

function fillUpSnapshot({ control }: Service): void {
  const { snapshots } = control.records;
  const snapshot = snapshots.where({ projectId: 'prj_dalmuri' }).first();
  const [example] = snapshot?.testCases ?? [];
  if (!snapshot || !example) throw new Error('The sample has no snapshot with test cases');
  const testCases = Array.from({ length: count }, (_, index) => ({
    ...example,
    id: `copy_${index + 1}`,
    title: `Test case ${index + 1} of a large company`,
  }));
  snapshots.change(snapshot, { testCases });
}
