/*
 * Follows a test case through the window: opened in a panel, a drawer or a page, deleted alone or
 * with its section, shown with its automation code, and filled with hostile, linked or very long
 * text. Each test starts an application of its own and reaches the list through `openTestCases`.
 * Where the service has to misbehave or hold unusual data, the test sets up its answers or records
 * first and then acts as a user would. Results are read from the page, from the requests it made,
 * or from the addresses handed to the desktop.
 */
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { openTestCases } from './testcase-editor.fixture.ts';

/** One of the sample's test cases, with three steps. */
const known = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';
const wide = { width: 1700, height: 1000 };

test('a test case opens beside the list, over it in a small window, and on a page of its own', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon', display: wide });
  const { button } = shellOf(page);
  const { row } = await openTestCases(page, service);
  // The two forms differ in role: beside the list it is a complementary region, over the list a
  // dialog named after the test case. Locators are looked up at each use, so both can be defined
  // before either exists.
  const panel = page.getByRole('complementary', { name: 'Test case details panel' });
  const drawer = page.getByRole('dialog', { name: known });
  const question = page.getByRole('dialog', { name: 'Delete test case' });

  await row(known).getByRole('button', { name: 'Test case details panel' }).click();
  await panel.getByText('다섯 번째로 틀린다').waitFor();
  await panel.getByRole('button', { name: 'Delete' }).click();
  await question.waitFor();
  // Escape may close only the question on top; the panel below it has to remain, as the next lines
  // check.
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'hidden' });
  await panel.getByRole('button', { name: 'Edit' }).waitFor();

  // Resizing alone turns the panel into the drawer, with the same test case still open, and back
  // again further down.
  await page.setViewportSize({ width: 1000, height: 700 });
  await drawer.getByText('다섯 번째로 틀린다').waitFor();
  await drawer.getByRole('button', { name: 'Delete' }).click();
  await question.waitFor();
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'hidden' });
  await drawer.waitFor();
  await page.setViewportSize(wide);
  await panel.waitFor();
  // With no question on top, the same key now closes the panel itself.
  await page.keyboard.press('Escape');
  await panel.waitFor({ state: 'detached' });

  await row(known).getByRole('link').click();
  await button('Edit').click();
  await button('Cancel').click();
  await page.getByRole('heading', { name: 'Linked milestones' }).waitFor();
  // Stays in force until `heal` is called, so the first attempt to delete fails and the second,
  // through the same question, succeeds.
  const heal = service.control.fail('DELETE /api/testcases/:testCaseId', 409, 'api.error.testCase.notFound');
  await button('Delete').click();
  await question.getByRole('button', { name: 'Delete' }).click();
  await button('Got it').click();
  heal();
  await button('Delete').click();
  await question.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('heading', { name: 'All test cases' }).waitFor();
  expect(await row(known).count()).toBe(0);
});

test('deleting a section closes the test case that was open in it, and shows all the others', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon', display: wide });
  // Creates a record through the service's own interface and returns its id. The order of the
  // calls matters, because each record needs the id of the one that holds it: section, child
  // section, test case.
  const add = async (path: string, record: object) =>
    (await service.control.as('seoyeon', 'POST', path, { projectId: 'prj_harbour', ...record })).data.id;
  const parentSectionId = await add('/api/testcasesections', { title: 'Old tickets' });
  const testCaseSectionId = await add('/api/testcasesections', { title: 'Paper', parentSectionId });
  await add('/api/testcases', { title: 'Torn ticket', testCaseSectionId });
  await shellOf(page).project('Harbour Desk').click();
  const { row } = await openTestCases(page, service);
  const panel = page.getByRole('complementary', { name: 'Test case details panel' });
  const question = page.getByRole('dialog', { name: 'Delete section' });

  // The parent section is chosen although the test case lies in its child, so the list has to
  // include what is nested.
  await page.getByRole('tree', { name: 'Sections' }).getByText('Old tickets').click();
  await page.getByRole('heading', { name: 'Old tickets', level: 2 }).waitFor();
  await row('Torn ticket').getByRole('button', { name: 'Test case details panel' }).click();
  await panel.waitFor();
  const section = page.locator('.vostrel-testcase-tree__section', { hasText: 'Old tickets' });
  await section.hover();
  await section.getByRole('button', { name: 'Delete' }).click();
  // Counts what lies below `Old tickets`: the section `Paper` and, inside it, `Torn ticket`.
  await question.getByText('1 child sections and 1 test cases').waitFor();
  await question.getByRole('button', { name: 'Delete' }).click();
  // The chosen section is gone, so the list falls back to everything, and the panel must not go on
  // showing a deleted test case.
  await page.getByRole('heading', { name: 'All test cases' }).waitFor();
  await panel.waitFor({ state: 'detached' });
});

test('automation code that is older than its test case can be written anew', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { row } = await openTestCases(page, service);
  const { button } = shellOf(page);
  const route = '/api/testcases/:testCaseId/code';
  // The version is repeated in the definition, so `/v1` or `/v2` on the screen tells which answer
  // is being shown.
  const answer = (method: string, version: number, current: boolean) => {
    const data = {
      web: { version, definition: { open: `/v${version}` }, current },
      mobile: [],
      mobileRefreshing: false,
      environments: [{ id: 'env_night', name: 'Night' }],
      environmentId: 'env_night',
      canGenerate: true,
      generation: null,
    };
    const body = JSON.stringify({ code: 200, data });
    control.answer(`${method} ${route}`, body, { type: 'application/json' });
  };
  await row(known).getByRole('link').click();

  // The first request is refused to show the error. A proper answer has to be in place before the
  // retry.
  const heal = control.fail(`GET ${route}`, 403, 'api.error.forbidden');
  await button('View automation code').click();
  const viewer = page.getByRole('dialog', { name: 'View automation code' });
  await viewer.getByRole('alert').waitFor();
  heal();
  answer('GET', 1, false);
  await viewer.getByRole('button', { name: 'Try again' }).click();
  await viewer.getByText('"open": "/v1"').waitFor();

  // The answer to the sync request still carries version 1, so `/v2` can only come from the viewer
  // asking again with GET.
  answer('POST', 1, false);
  answer('GET', 2, true);
  await viewer.getByRole('button', { name: 'Sync web code' }).click();
  await viewer.getByText('"open": "/v2"').waitFor();
  // The new answer is marked as current, and with nothing to sync the button has to go.
  expect(await viewer.getByRole('button', { name: 'Sync web code' }).count()).toBe(0);
  const [sent] = control.requests(`POST ${route}`);
  expect(sent).toMatchObject({ body: { environmentId: 'env_night', locale: 'en' } });
});

/**
 * Sets the title, which a test can read afterwards. It holds single quotes only, so that it fits
 * into attributes in double quotes.
 */
const harm = `document.title = 'harmed'`;
/**
 * Ways to run a script, fetch from another host, restyle the page, pose as a form or follow an
 * unusual link. They are joined in this order, and the last leaves its elements open, so a text
 * added behind it would be parsed in that context rather than on its own.
 */
const harmful = [
  `<script>${harm}</script>`,
  `<img src="missing" onerror="${harm}">`,
  `<img src="https://harm.example/who-reads-this.png">`,
  `<svg><animate onbegin="${harm}" attributeName="x" dur="1s"></svg>`,
  `<details open ontoggle="${harm}">more</details>`,
  `<input autofocus onfocus="${harm}">`,
  `<iframe srcdoc="<script>parent.${harm}</script>"></iframe>`,
  `<style>* { display: none !important }</style><link rel="stylesheet" href="https://harm.example/a.css">`,
  `<form action="https://harm.example"><button>Sign in again</button></form>`,
  `<p><a href="javascript:${harm}">first</a> <a href="file:///etc/passwd">second</a></p>`,
  `<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=${harm}&gt;">`,
];

test('stored text that wants to do harm is only text, to read and to edit', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const asked: string[] = [];
  // Listens before the text is planted, so no request that it causes can be missed.
  page.on('request', (request) => asked.push(request.url()));
  const { row, stored, textbox } = await openTestCases(page, service);
  const { button } = shellOf(page);
  const [step] = stored(known).steps;
  if (!step) throw new Error('The sample has changed');
  service.control.records.testCaseSteps.change(step, { descriptionHTML: harmful.join('') });

  await row(known).getByRole('link').click();
  const place = page.url();
  // Clicks both links; the address of the page has to be unchanged at the end.
  for (const link of ['first', 'second']) await page.getByText(link, { exact: true }).click();
  await page.getByText('Sign in again').waitFor();
  // The words of the form may be read, but must not be a button.
  expect(await button('Sign in again').count()).toBe(0);
  await button('Edit').click();
  await textbox('Instructions').click();
  await page.locator('.ProseMirror', { hasText: 'Sign in again' }).waitFor();

  // Whatever else got into the page would find no script to run, not even a file of this computer.
  const isLoaded = await page.evaluate(
    (src) => {
      // The test adds this script itself, bypassing the handling of stored text. Its address is a
      // file of an installed package, so a failure to load does not come from a missing file.
      const script = Object.assign(document.createElement('script'), { src });
      document.head.append(script);
      return new Promise((resolve) => {
        // Both outcomes resolve the promise, so a blocked script gives `false` instead of an error
        // or an endless wait.
        script.onload = () => resolve(true);
        script.onerror = () => resolve(false);
      });
    },
    import.meta.resolve('dompurify'),
  );
  expect(isLoaded).toBe(false);
  expect(await page.title()).not.toBe('harmed');
  expect(page.url()).toBe(place);
  // Finds requests to `harm.example`, for the picture `missing` and for the file behind the second
  // link.
  expect(asked.filter((address) => /harm|missing$|passwd/.test(address))).toEqual([]);
});

test('links lead to the system, and a title opened beside the window to its public page', async () => {
  const { page, service, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { row, stored } = await openTestCases(page, service);
  const { id, projectId, steps } = stored(known);
  if (!steps[0]) throw new Error('The sample has changed');
  const addresses = ['http://wiki.example/login', 'mailto:qa@dalmuri.example', 'https://qa.example/'];
  const descriptionHTML = addresses.map((address) => `<a href="${address}">${address}</a><br>`).join('');
  service.control.records.testCaseSteps.change(steps[0], { descriptionHTML });
  const title = row(known).getByRole('link');

  // Both ways of opening a link beside the window have to hand the public address to the desktop,
  // hence the same address twice.
  await title.click({ modifiers: ['Control'] });
  await title.click({ button: 'middle' });
  const publicPage = `${service.origin}/projects/${projectId}/testcase/${id}`;
  await expect.poll(() => desktop.addressesOpened()).toEqual([publicPage, publicPage]);
  await title.click();
  for (const address of addresses) await page.getByRole('link', { name: address }).click();
  // The whole list is compared, so the plain click on the title, which opens the test case inside
  // the window, must not have added an address.
  await expect.poll(() => desktop.addressesOpened()).toEqual([publicPage, publicPage, ...addresses]);
});

/** As long as a step's text may be. */
const fill = (text: string) => text.repeat(99_000 / text.length);
/**
 * Each stays close to the length of the honest text. In the first, 5000 `b` tags that are never
 * closed take 38,890 characters; cutting 40,000 from the paragraphs makes room for them and leaves
 * 14,750 paragraphs.
 */
const heavy = {
  'formatting that each paragraph repeats':
    Array.from({ length: 5000 }, (_, id) => `<b ${id}>`).join('') + fill('<p>x').slice(40_000),
  'deep nesting': fill('<x>x'),
  'accents without end': `a${fill('\u0301')}`,
};

test('no text of a colleague holds up the window much longer than an honest one of the same length', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, stored } = await openTestCases(page, service);
  const [step] = stored(known).steps;
  if (!step) throw new Error('The sample has changed');
  const timeToOpen = async (descriptionHTML: string) => {
    service.control.records.testCaseSteps.change(step, { descriptionHTML });
    const start = performance.now();
    await row(known).getByRole('link').click();
    await page.locator('.vostrel-testcase-steps').waitFor();
    // The page can answer only when its main thread is free, so the wait for a frame counts the
    // time in which the window was held up.
    await page.evaluate(() => new Promise(requestAnimationFrame));
    const time = performance.now() - start;
    // Returns to the list, where the next measurement has to begin. The time was taken before, so
    // this is not part of it.
    await page.keyboard.press('Alt+ArrowLeft');
    await row(known).waitFor();
    return time;
  };

  const honest = fill('<p>Open the <strong>app</strong> and log in</p>');
  // The first run is thrown away, because it also pays for what is loaded or prepared only once.
  await timeToOpen(honest);
  const usual = await timeToOpen(honest);
  // The limit is a multiple of the honest time, not a fixed number, so it holds on slow and fast
  // computers alike. The name is shown if a case fails.
  for (const [name, text] of Object.entries(heavy))
    expect(await timeToOpen(text), name).toBeLessThan(5 * usual);
});
