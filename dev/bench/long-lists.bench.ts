import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Service } from '../service/service.ts';
import type { Figure } from './figure.ts';

const rounds = 4;
const projectId = 'prj_large';

/** How long the window stands still where a large company's lists are opened and changed. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({
    service: { sample: 'large' },
    signedIn: 'seoyeon',
  });
  fillUp(service);
  const work = await watchWork(page);
  const figures = [
    ...(await measureMembers(page, work)),
    ...(await measureAnalysis(page, work)),
    ...(await measurePlanningDocuments(page, work)),
  ];
  await stop();
  return figures;
}

function fillUp({ control: { records } }: Service): void {
  const { users, members, rules } = records;
  for (let number = 1; number <= 500; number += 1) {
    const { id: userId } = users.add({
      name: `Colleague ${number}`,
      email: `colleague-${number}@dalmuri.example`,
      profileImageUrl: null,
    });
    members.add({ projectId, userId, role: 'EDITOR' });
  }
  for (let number = 1; number <= 2000; number += 1)
    rules.add({ projectId, description: `Rule ${number}`, ruleGroupId: null } as never);
}

type Work = (action: () => Promise<unknown>) => Promise<number>;

/** Answers what script, style and layout take from an action until the page has drawn and read everything. */
async function watchWork(page: Page): Promise<Work> {
  const session = await page.context().newCDPSession(page);
  // Counts only the time in which the page's thread runs, however busy the machine is.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    const seconds = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
    if (process.env.ALL)
      console.log(
        ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration', 'TaskDuration']
          .map((n) => n + seconds(n))
          .join(' '),
      );
    return 1000 * (seconds('ScriptDuration') + seconds('RecalcStyleDuration') + seconds('LayoutDuration'));
  };
  return async (action) => {
    const before = await read();
    await action();
    await page.evaluate(async () => {
      for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
    });
    return (await read()) - before;
  };
}

async function shortest(measureOnce: () => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) times.push(await measureOnce());
  if (process.env.ALL) console.log(times.map((time) => time.toFixed(0)).join(' '));
  return Math.min(...times);
}

async function measureMembers(page: Page, work: Work): Promise<Figure[]> {
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  await page.getByRole('button', { name: 'Project settings' }).click();
  const opening = await shortest(async () => {
    await tab('General').click();
    return work(async () => {
      await tab('Members').click();
      await page.getByText('Colleague 1', { exact: true }).first().waitFor();
    });
  });
  let role = 'Viewer';
  const choosing = await shortest(async () => {
    role = role === 'Viewer' ? 'Editor' : 'Viewer';
    const field = page.getByRole('combobox', { name: 'Role · Colleague 1', exact: true });
    await field.click();
    const time = await work(async () => {
      await page.getByRole('option', { name: 'Admin' }).last().click();
      await page.getByText('Member role changed.').first().waitFor();
    });
    await field.click();
    await page.getByRole('option', { name: 'Viewer' }).last().click();
    await page.waitForLoadState('networkidle');
    return time;
  });
  return [
    { name: 'Opening 500 members', value: opening, limit: 200, unit: 'ms' },
    { name: 'Changing the role of one of 500 members', value: choosing, limit: 50, unit: 'ms' },
  ];
}

async function measureAnalysis(page: Page, work: Work): Promise<Figure[]> {
  await page.getByRole('tab', { name: 'Test cases' }).click();
  await page.locator('[data-testcase-id]').first().waitFor();
  const selected = page.getByText('2,000 of 2,000 selected');
  const open = () =>
    work(async () => {
      await page.getByRole('button', { name: 'AI analysis' }).click();
      await selected.waitFor();
    });
  const leave = () => page.getByRole('main').getByRole('button', { name: 'Cancel' }).click();
  const opening = await shortest(async () => {
    const time = await open();
    await leave();
    return time;
  });
  await open();
  const rule = page.getByRole('checkbox', { name: 'Rule 3', exact: true });
  const ticking = await shortest(() => work(() => rule.click()));
  await leave();
  return [
    { name: 'Opening the AI analysis of 2,000 rules', value: opening, limit: 200, unit: 'ms' },
    { name: 'Ticking one of 2,000 rules', value: ticking, limit: 50, unit: 'ms' },
  ];
}

async function measurePlanningDocuments(_page: Page, _work: Work): Promise<Figure[]> {
  return [];
}
