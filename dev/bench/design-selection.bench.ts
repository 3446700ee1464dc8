import { openApplication } from '../../e2e/harness/application.ts';
import type { Figure } from './figure.ts';

const rounds = 5;
const linkedTestCases = 5000;

/** How quickly a selected design leaves its own of ten thousand test cases. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({
    service: { sample: 'large' },
    signedIn: 'seoyeon',
  });
  const { designs, designPlaces, testCases, testCaseDesigns } = service.control.records;
  const projectId = 'prj_large';
  const design = designs.add({
    projectId,
    title: 'Home',
    description: null,
    imageUrl: null,
    imageKey: null,
    createdById: testCases.where({ projectId }).first()?.creatorId ?? '',
    updatedById: null,
  });
  designPlaces.add({ id: design.id, projectId, designId: design.id, canvasX: 0, canvasY: 0, nodeSize: null });
  for (const { id } of testCases.where({ projectId }).all().slice(0, linkedTestCases))
    testCaseDesigns.add({ projectId, testCaseId: id, designId: design.id, stepId: null });

  await page.getByRole('tab', { name: 'Workspace' }).click();
  await page.locator('[data-testcase-id]').first().waitFor();
  const frame = page.locator(`.react-flow__node[data-id="${design.id}"] .vostrel-design-node__frame`);
  await frame.waitFor();
  await page.waitForLoadState('networkidle');

  const times: number[] = [];
  for (let round = 0; round < rounds * 2; round += 1) {
    times.push(
      await frame.evaluate(async (button) => {
        const readCount = () => document.querySelector('.vostrel-testcase-tree__visible-count')?.textContent;
        const before = readCount();
        const start = performance.now();
        (button as HTMLElement).click();
        while (readCount() === before) await new Promise(requestAnimationFrame);
        return performance.now() - start;
      }),
    );
  }
  await stop();
  // Whatever else the machine does can only make a round worse.
  const value = Math.min(...times);
  return [{ name: 'Selecting a design among 10,000 test cases', value, limit: 100, unit: 'ms' }];
}
