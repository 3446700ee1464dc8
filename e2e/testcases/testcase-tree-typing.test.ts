import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { compose } from './testcase-editor.fixture.ts';
import { openTree, slowDown } from './testcase-tree.fixture.ts';

const expired = '3분이 지난 인증번호는 받아 주지 않는다';
const copied = '문자 앱에서 복사한 번호를 한 번에 붙여 넣는다';

test('titles typed faster than the service answers are stored whole, each once, also after a refusal', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, press, stored } = await openTree(page, service);
  const { tab, button } = shellOf(page);
  const route = 'POST /api/testcases';
  const before = stored('인증번호');
  service.control.delay(route, 700);
  service.control.fail(route, 503, undefined, { times: 1, after: 700 });
  await row(copied).focus();
  await press('ArrowDown', 'Enter');
  const titles = ['Alpha one', 'A b', 'Charlie three', 'Charlie three'];
  for (const title of titles) {
    await page.keyboard.type(title, { delay: 60 });
    await press('Enter');
  }
  // Leaving loses neither what waits nor what is half typed.
  await page.keyboard.type('Del');
  await tab('Milestones').click();
  await expect.poll(() => stored('인증번호')).toEqual([...before, ...titles.slice(1)]);
  await tab('Test cases').click();
  await button('Try again').click();
  await expect.poll(() => stored('인증번호')).toEqual([...before, ...titles.slice(1), 'Alpha one']);
  await page.getByRole('textbox', { name: 'Title' }).focus();
  await press('End');
  await page.keyboard.type('ta four');
  await press('Enter');

  // One press more, as when the form has to be opened again.
  const korean = [
    ['ㄱ', '겨', '결'],
    ['ㅈ', '제'],
  ];
  for (const _ of ['first', 'second']) {
    await press('Enter');
    await compose(page, ...korean);
    await press('Enter');
  }
  await expect.poll(() => stored('인증번호').slice(-3)).toEqual(['Delta four', '결제', '결제']);
});

test('Enter pressed twice makes one section', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { press, section } = await openTree(page, service);
  service.control.delay('POST /api/testcasesections', 100);
  await page.getByRole('button', { name: 'Add section', exact: true }).click();
  await page.getByRole('textbox', { name: 'Section name' }).fill('Lost property');
  for (const _ of Array(8).keys()) await press('Enter');
  await section('Lost property').waitFor();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(service.control.requests('POST /api/testcasesections')).toHaveLength(1);
});

test('row after row is renamed while the titles before are still being saved', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, press, stored, shown } = await openTree(page, service);
  service.control.delay('PATCH /api/testcases/:testCaseId', 600);
  await row(stored('인증번호')[0] ?? '').focus();
  for (const title of ['One', 'Two', 'Three', 'Four']) {
    await press('F2');
    await page.keyboard.type(title, { delay: 60 });
    await press('Enter', 'Enter', 'ArrowDown');
  }
  await expect.poll(() => stored('인증번호')).toEqual(['One', 'Two', 'Three', 'Four']);
  expect((await shown()).slice(0, 4)).toEqual(['One', 'Two', 'Three', 'Four']);
});

test('a title that was stored unanswered stays as it has become since, where it stands', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, press, stored, shown } = await openTree(page, service);
  const before = stored('인증번호');
  service.control.loseReply('POST /api/testcases', { times: 1 });
  await row(copied).focus();
  await press('ArrowDown', 'Enter');
  for (const title of ['Alpha', 'Beta']) {
    await page.keyboard.type(title);
    await press('Enter');
  }
  await expect.poll(() => stored('인증번호')).toEqual([...before, 'Alpha', 'Beta']);
  await row('Alpha').focus();
  await press('F2');
  await page.keyboard.type('Alpha of today');
  await press('Enter');
  await expect.poll(() => stored('인증번호')).toContain('Alpha of today');
  await shellOf(page).button('Try again').click();
  await page.getByText('Not saved').waitFor({ state: 'hidden' });
  const titles = [...before, 'Alpha of today', 'Beta'];
  await expect.poll(async () => (await shown()).slice(0, titles.length)).toEqual(titles);
  expect(stored('인증번호')).toEqual(titles);
});

test('a refused title can be sent again until another one is stored or its test case is gone', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { row, press, stored } = await openTree(page, service);
  const { button } = shellOf(page);
  const [title = ''] = stored('인증번호');
  const rename = async (former: string, next: string) => {
    await row(former).focus();
    await press('F2');
    await page.keyboard.type(next);
    await press('Enter');
  };
  control.fail('PATCH /api/testcases/:testCaseId', 503, undefined, { times: 1 });
  await rename(title, 'Refused');
  await button('Try again').waitFor();
  await rename(title, 'Stored');
  await expect.poll(() => stored('인증번호')[0]).toBe('Stored');
  await button('Try again').waitFor({ state: 'detached' });

  await row('Stored').focus();
  await press('F2');
  await page.keyboard.type('Too late');
  for (const testCase of control.records.testCases.where({ title: 'Stored' }).all())
    control.records.testCases.remove(testCase);
  await press('Enter');
  await page.getByRole('alert').filter({ hasText: 'Too late' }).waitFor();
  await button('Copy').waitFor();
  expect(await button('Try again').count()).toBe(0);
});

test('a drag by keyboard takes every key on a slow machine, also when the list has to scroll', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, section, press, stored } = await openTree(page, service);
  await slowDown(page, 8);
  const [first = '', second, ...others] = stored('인증번호');
  await row(first).focus();
  await press('Tab', 'Space', 'ArrowDown', 'Space');
  await expect.poll(() => stored('인증번호')).toEqual([second, first, ...others]);
  await press('Space', 'ArrowDown', 'Escape');
  await expect.poll(() => page.locator('[data-dragging]').count()).toBe(0);

  await section('여권').focus();
  await press('Tab', 'Space', 'ArrowDown', 'Space');
  const { testCaseSections } = service.control.records;
  const orderOf = (title: string) => testCaseSections.where({ title }).first()?.displayOrder ?? 0;
  await expect.poll(() => orderOf('여권') > orderOf('로그인 유지')).toBe(true);
  expect(stored('인증번호')).toEqual([second, first, ...others]);
});

test('keys pressed before a dialog or a search result has come mean that, not what is still there', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, press, section, focused } = await openTree(page, service);
  await slowDown(page, 8);
  await page.setViewportSize({ width: 1000, height: 800 });
  await row(expired).focus();
  await press('Enter', 'Escape');
  // Details that were open already give it back a moment later.
  await expect.poll(focused).toContain(expired);
  // Both while the page is busy, as an Enter that finds the question open answers it.
  const work = page.evaluate(() => {
    const end = performance.now() + 1000;
    while (performance.now() < end);
  });
  await Promise.all([work, ...['Delete', 'Enter'].map((key) => page.keyboard.press(key))]);
  await page.getByRole('dialog', { name: 'Delete test case' }).waitFor();
  await expect.poll(focused).toBe('Cancel');
  expect(await page.getByRole('dialog').count()).toBe(1);
  await press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  await page.getByPlaceholder('Search test cases').focus();
  await page.keyboard.type('Cabins');
  await press('ArrowDown', 'F2');
  await page.keyboard.type('Berths');
  await press('Enter');
  await section('Berths').waitFor();
});
