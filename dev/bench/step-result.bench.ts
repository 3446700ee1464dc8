import { openApplication } from '../../e2e/harness/application.ts';
import { openPlan } from '../../e2e/milestones/runner.fixture.ts';
import type { Figure } from './figure.ts';

const rounds = 8;

/** How soon a chosen step result shows while the service doesn't answer. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({ signedIn: 'seoyeon' });
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  await page.getByRole('button', { name: '계좌이체로 침대 두 개를 결제한다', exact: true }).click();
  const status = page.getByRole('combobox', { name: '1 · Status' });
  await status.waitFor();
  const answer = Promise.withResolvers<void>();
  service.control.delay('PUT /api/milestone-testcase-step-results', answer.promise);

  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    await status.click();
    const option = page.getByRole('option', { name: round % 2 === 0 ? 'Failed' : 'Blocked' });
    await option.waitFor();
    times.push(await option.evaluate(choose));
  }
  answer.resolve();
  await page.locator('[aria-label="1 · Status"][aria-busy="false"]').waitFor();
  await stop();
  // Whatever else the machine does can only add to it.
  return [{ name: 'A step result is on screen', value: Math.min(...times), limit: 50, unit: 'ms' }];
}

/** Runs in the page: the time from the click to the frame that shows the choice. */
async function choose(option: Element): Promise<number> {
  const field = document.querySelector<HTMLInputElement>('[role="combobox"][aria-label="1 · Status"]');
  const start = performance.now();
  (option as HTMLElement).click();
  while (field?.value !== option.textContent) await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  return performance.now() - start;
}
