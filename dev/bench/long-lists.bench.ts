/*
 * Times the page's work while long lists are opened and changed. The service is filled directly
 * through its records, then three groups of measurements use the same window one after the other,
 * each starting where the last one left the page. Every action runs inside `work`, which answers
 * its time, and what only prepares a round stays outside. Most figures are the best of several
 * rounds.
 */
import type { Page } from 'playwright-core';
import { openApplication } from '../../e2e/harness/application.ts';
import type { Service } from '../service/service.ts';
import { addColleagues } from './add-colleagues.ts';
import type { Figure } from './figure.ts';
import { type PageWork, watchWork } from './page-work.ts';

const rounds = 5;
const projectId = 'prj_large';

/** How long the window stands still where the long lists of a large company are opened and changed. */
export async function measure(): Promise<Figure[]> {
  const { page, service, stop } = await openApplication({
    service: { sample: 'large' },
    signedIn: 'seoyeon',
  });
  // Comes before any of the lists is opened, so that they are read with all their entries.
  fillUp(service);
  const work = await watchWork(page);
  // The order counts: each group looks for its tab or button on the page that the group before it
  // leaves behind.
  const figures = [
    ...(await measureMembers(page, service, work)),
    ...(await measureAnalysis(page, work)),
    ...(await measurePlanningDocuments(page, work)),
  ];
  await stop();
  return figures.map(([name, value, limit]) => ({ name, value, limit, unit: 'ms' }));
}

type Measured = [name: string, value: number, limit: number];
/**
 * For opening a whole view; the shorter limit below is for the answer to a single key or click.
 */
const openingMs = 200;
const keyMs = 50;

function fillUp(service: Service): void {
  const { rules, designs } = service.control.records;
  addColleagues(service, projectId);
  // `measureAnalysis` waits for the text "2,000 of 2,000 selected", so the two numbers have to
  // change together.
  for (let number = 1; number <= 2000; number += 1)
    rules.add({ projectId, description: `Rule ${number}`, ruleGroupId: null, displayOrder: number });
  const blank = { description: null, imageUrl: null, imageKey: null, updatedById: null };
  for (let number = 1; number <= 1000; number += 1)
    designs.add({ ...blank, projectId, title: `Design ${number}`, createdById: 'usr_seoyeon' });
}

/** Whatever else the machine does can only make a round worse. */
async function shortest(measureOnce: () => Promise<number>): Promise<number> {
  // Any measured time is shorter than this, so the first round always replaces it.
  let time = Number.POSITIVE_INFINITY;
  for (let round = 0; round < rounds; round += 1) time = Math.min(time, await measureOnce());
  return time;
}

async function measureMembers(page: Page, { control }: Service, work: PageWork): Promise<Measured[]> {
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  await page.getByRole('button', { name: 'Project settings' }).click();
  const opening = await shortest(async () => {
    // Leaves the list first, so that each round opens it anew; this click is not timed.
    await tab('General').click();
    return work(async () => {
      await tab('Members').click();
      await page.getByText('Colleague 1', { exact: true }).waitFor();
    });
  });

  const field = page.getByRole('combobox', { name: 'Role: Colleague 1', exact: true });
  const roles = ['Editor', 'Viewer'];
  const changing = await shortest(async () => {
    // Turns the order round before each choice: `Viewer` in the first round, `Editor` in the
    // second. Choosing the role that was just set would change nothing.
    roles.reverse();
    await field.click();
    const answered = Promise.withResolvers<void>();
    // Holds back the reply to this one change, so that the work after the click and the work after
    // the reply are timed apart. It has to be set up before the click that sends the request.
    control.delay('PATCH /api/projects/:projectId/members/:memberId', answered.promise, { times: 1 });
    const press = await work(() => page.getByRole('option', { name: roles[0] }).last().click());
    const reply = await work(async () => {
      answered.resolve();
      // The field can be used again only when the reply has been dealt with, which ends the second
      // measurement.
      await field.and(page.locator(':enabled')).waitFor();
    });
    // The user feels the longer of the two: 30 ms for the click and 20 ms for the reply make 30
    // for this round.
    return Math.max(press, reply);
  });
  return [
    ['Opening 500 members', opening, openingMs],
    ['Changing the role of one of 500 members', changing, keyMs],
  ];
}

async function measureAnalysis(page: Page, work: PageWork): Promise<Measured[]> {
  await page.getByRole('tab', { name: 'Test cases' }).click();
  const open = () =>
    work(async () => {
      await page.getByRole('button', { name: 'AI analysis' }).click();
      await page.getByText('2,000 of 2,000 selected').waitFor();
    });
  const opening = await shortest(async () => {
    const time = await open();
    // Closes the view again for the next round, outside the measured time.
    await page.getByRole('main').getByRole('button', { name: 'Cancel' }).click();
    return time;
  });
  // The last round has closed the view, and the checkbox is only there while it is open.
  await open();
  const rule = page.getByRole('checkbox', { name: 'Rule 3', exact: true });
  // The rounds tick and untick the same rule in turn, so both directions are among those compared.
  const ticking = await shortest(() => work(() => rule.click()));
  return [
    ['Opening the AI analysis with 2,000 planning documents', opening, openingMs],
    ['Ticking one of them', ticking, keyMs],
  ];
}

async function measurePlanningDocuments(page: Page, work: PageWork): Promise<Measured[]> {
  await page.getByRole('tab', { name: 'Workspace' }).click();
  await page.getByRole('button', { name: 'View details' }).first().press('Enter');
  await page.getByRole('button', { name: 'Add planning document' }).click();
  const lines = Array.from({ length: 500 }, (_, number) => `Pasted line ${number}`);
  const convert = page.getByRole('button', { name: 'Convert to planning documents' });
  const typeKey = () => work(() => page.keyboard.press('x'));

  await page.getByLabel('Import text').fill(lines.join('\n'));
  const besideText = await shortest(typeKey);
  // Measured once only, as it turns the text into the list: the key beside the text has to be
  // timed before it, the key beside the list after it.
  const converting = await work(() => convert.click());
  const besideList = await shortest(typeKey);
  // The worse of the two places counts, each with its best round.
  return [
    ['Turning 500 pasted lines into planning documents', converting, openingMs],
    ['A key beside them', Math.max(besideText, besideList), keyMs],
  ];
}
