import { expect, test } from 'vitest';
import { startApplication } from '../harness/start-application.ts';
import { compose } from './testcase-editor.fixture.ts';
import { endComposition, openTree } from './testcase-tree.fixture.ts';

const [late, copied] = [
  '문자가 늦게 와도 마지막에 받은 번호만 통한다',
  '문자 앱에서 복사한 번호를 한 번에 붙여 넣는다',
];
const wrong = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';
const expired = '3분이 지난 인증번호는 받아 주지 않는다';

test('a title is found and changed in its row, and undoes a newer one only when that is wanted', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, section, press, focused, stored, changeElsewhere } = await openTree(page, service);
  const field = page.getByRole('textbox', { name: /^Edit the title/ });
  await section('인증번호').focus();
  await press('ArrowLeft');
  await row(expired).waitFor({ state: 'detached' });
  await page.getByPlaceholder('Search test cases').fill('3분이');
  await row(expired).focus();
  await press('F2');
  await compose(page, ['ㅁ', '마', '만'], ['ㄹ', '료']);
  await endComposition(page, '됨');
  expect(await field.inputValue()).toBe('만료됨');

  service.control.fail('PATCH /api/testcases/:testCaseId', 503, undefined, { times: 1 });
  await press('Enter');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => stored('인증번호')).toEqual([wrong, '만료됨', late, copied]);

  // The tree, which is read anew after a refusal, doesn't tell of it yet.
  const news = Promise.withResolvers<void>();
  service.control.delay('GET /api/testcases/editor-snapshot', news.promise);
  await row('만료됨').focus();
  await press('F2');
  await changeElsewhere('만료됨', 'From another window');
  await press('Enter');
  await expect.poll(focused).toContain('만료됨');
  await press('F2');
  await page.keyboard.type('Expired');
  await press('Enter');
  news.resolve();
  const keepMine = page.getByRole('button', { name: 'Keep mine' });
  await keepMine.waitFor();
  expect(stored('인증번호')).toEqual([wrong, 'From another window', late, copied]);
  await keepMine.click();
  await expect.poll(() => stored('인증번호')).toEqual([wrong, 'Expired', late, copied]);
});

test('test cases are added one after another with a Korean input method, each once', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { row, press, focused, stored } = await openTree(page, service);
  const route = 'POST /api/testcases';
  await row(copied).focus();
  await press('ArrowDown', 'Enter');
  await compose(page, ['ㄱ', '겨', '결']);
  await endComposition(page, '제');
  expect(control.requests(route)).toHaveLength(0);

  const gate = Promise.withResolvers<void>();
  control.delay(route, gate.promise, { times: 1 });
  await press('Enter');
  await row('결제').waitFor();
  await press('Enter');
  gate.resolve();
  await expect.poll(() => row('결제').innerText()).toMatch(/TC\d{6}/);

  control.loseReply(route, { times: 1 });
  await page.keyboard.type('Refund');
  await press('Enter');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => control.requests(route)).toHaveLength(3);
  expect(stored('인증번호')).toEqual([wrong, expired, late, copied, '결제', 'Refund']);
  // Until the answer comes, what the first attempt has stored may stand beside it.
  await expect.poll(() => row('Refund').allInnerTexts()).toEqual([expect.stringMatching(/TC\d{6}/)]);

  await page.getByPlaceholder('Search test cases').fill('Refund');
  await row('결제').waitFor({ state: 'detached' });
  await row('Refund').focus();
  await press('ArrowDown', 'Enter');
  await page.keyboard.type('Receipt');
  await press('Enter');
  await expect.poll(focused).toContain('Add test case');
  await row('Receipt').waitFor();
});

test('a new section keeps its title when the service fails, and is there to be filled at once', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, press, focused, dismissFailure } = await openTree(page, service);
  await page.getByRole('button', { name: 'Add section', exact: true }).click();
  const title = page.getByRole('textbox', { name: 'Section name' });
  await title.fill('Lost property');
  service.control.fail('POST /api/testcasesections', 503, undefined, { times: 1 });
  await press('Enter');
  await dismissFailure();
  expect(await title.inputValue()).toBe('Lost property');
  // The form takes keys again once it has the focus back from the message.
  await title.and(page.locator(':focus')).waitFor();
  await press('Enter');
  await expect.poll(focused).toContain('Lost property');
  await press('ArrowDown', 'Enter');
  await page.keyboard.type('An umbrella is found');
  await press('Enter');
  await row('An umbrella is found').waitFor();
});

test('a test case is dragged to a section far below; a refused move goes back and the next one works', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { row, shown, stored, grab, dragOnto, dismissFailure } = await openTree(page, service);
  const before = await shown();
  const target = 'Cabins and beds';
  const beds = stored(target);

  /** Drops it where the tree tells, and answers the order that the section has then. */
  async function drag(): Promise<string[]> {
    const place = await dragOnto(expired, beds[0] ?? '', `Move to: ${target}`);
    const order = beds.toSpliced(place - 1, 0, expired);
    await page.mouse.up();
    await expect.poll(async () => (await shown()).filter((title) => order.includes(title))).toEqual(order);
    return order;
  }

  // Over the way through the sections it lands nowhere, least of all outside all of them.
  const told = page.getByRole('status').getByText('Move to');
  const { x = 0, y = 0 } = (await row(copied).boundingBox()) ?? {};
  await grab(expired);
  await page.mouse.move(x + 100, y + 10, { steps: 3 });
  await told.waitFor();
  await page.mouse.move(x - 200, y + 10, { steps: 3 });
  await told.waitFor({ state: 'detached' });
  await page.mouse.up();

  const gate = Promise.withResolvers<void>();
  control.delay('POST /api/testcases/reorder', gate.promise, { times: 1 });
  await drag();
  const { id, projectId, updatedAt } = control.records.testCases.where({ title: expired }).first() ?? {};
  const change = { projectId, description: 'Changed elsewhere', expectedUpdatedAt: updatedAt };
  expect((await control.as('haruto', 'PATCH', `/api/testcases/${id}`, change)).status).toBe(200);
  gate.resolve();
  await dismissFailure();
  await page.mouse.wheel(0, -10_000);
  await expect.poll(shown).toEqual(before);

  const order = await drag();
  await expect.poll(() => stored(target)).toEqual(order);
});

test('a click with a slip opens a test case of the sidebar, and moves it nowhere', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  await openTree(page, service);
  const items = page.getByRole('tree', { name: 'Sections' }).getByRole('treeitem');
  const { x = 0, y = 0 } = (await items.filter({ hasText: '여권' }).first().boundingBox()) ?? {};
  // The last test case of the section above.
  await page.mouse.move(x + 150, y - 15);
  await page.mouse.down();
  await page.mouse.move(x + 154, y - 8, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('heading', { name: 'Linked milestones' }).waitFor();
  expect(service.control.requests('PATCH /api/testcases/:testCaseId')).toEqual([]);
});

test('sections and test cases are sorted by keyboard alone', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { row, section, press, focused, shown, stored } = await openTree(page, service);
  const carry = async (key: string, place: string) => {
    await press('Space');
    await page.locator('[data-dragging]').waitFor();
    await press(key);
    await page.getByRole('status').getByText(place).waitFor();
    await press('Space');
    await expect.poll(focused).toContain('Drag to reorder');
  };
  const gate = Promise.withResolvers<void>();
  service.control.delay('POST /api/testcases/reorder', gate.promise, { times: 1 });
  await row(wrong).focus();
  await press('Tab');
  await carry('ArrowDown', 'Move to: 인증번호 (2)');
  await carry('ArrowDown', 'Move to: 인증번호 (3)');
  // Soon enough for a slow machine, as the application gives a request up after 10 s.
  gate.resolve();
  await press('Space');
  await press('ArrowDown');
  await page.getByRole('status').getByText('Move to: 인증번호 (4)').waitFor();
  // Dropped and taken up again before the tree has its new order.
  await page.evaluate(async () => {
    const pressSpace = () =>
      document.activeElement?.dispatchEvent(
        new KeyboardEvent('keydown', { code: 'Space', bubbles: true, cancelable: true }),
      );
    pressSpace();
    await null;
    pressSpace();
  });
  await expect.poll(async () => (await shown()).slice(0, 4)).toEqual([expired, late, copied, wrong]);
  await page.locator('[data-dragging]').waitFor();
  await press('ArrowUp');
  await page.getByRole('status').getByText('Move to: 인증번호 (3)').waitFor();
  await press('Space');
  await expect.poll(() => stored('인증번호')).toEqual([expired, late, wrong, copied]);

  // Faster than the tree can show the first move.
  const twiceUp = ['Space', 'ArrowUp', 'Space', 'Space', 'ArrowUp', 'Space'];
  await Promise.all(twiceUp.map((key) => page.keyboard.press(key)));
  await expect.poll(() => stored('인증번호')).toEqual([wrong, expired, late, copied]);

  await section('여권').focus();
  await press('Tab');
  await carry('ArrowDown', "Moves to the position of '로그인 유지'");
  const { testCaseSections } = service.control.records;
  const orderOf = (title: string) => testCaseSections.where({ title }).first()?.displayOrder ?? 0;
  await expect.poll(() => orderOf('여권') > orderOf('로그인 유지')).toBe(true);
});

test('a section is deleted after telling what goes with it, and stays when the service refuses', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { section, press, focused, shown, stored, dismissFailure } = await openTree(page, service);
  const before = await shown();
  const deleteSection = async (title: string, impact: string) => {
    await section(title).focus();
    await press('Delete');
    const question = page.getByRole('dialog', { name: 'Delete section' });
    await question.getByText(`permanently deletes ${impact}`).waitFor();
    await expect.poll(focused).toBe('Cancel');
    await question.getByRole('button', { name: 'Delete' }).click();
  };
  // One of its test cases has been executed.
  await deleteSection('휴대폰 인증', '1 child sections and 11 test cases');
  await dismissFailure();
  expect(await shown()).toEqual(before);
  await expect.poll(focused).toContain('휴대폰 인증');

  const gate = Promise.withResolvers<void>();
  service.control.delay('DELETE /api/testcasesections/:testCaseSectionId', gate.promise, { times: 1 });
  await deleteSection('여권', '0 child sections and 4 test cases');
  await section('여권').waitFor({ state: 'detached' });
  expect(stored('여권')).toHaveLength(4);
  gate.resolve();
  await expect.poll(() => stored('여권')).toEqual([]);
  await expect.poll(focused).toContain('로그인 유지');
});

test('the tree is found as it was left, also when a section has got another name', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { testCases } = service.control.records;
  // How high these rows are is only known once they are drawn.
  for (const testCase of testCases.where({}).all())
    testCases.change(testCase, { description: 'Two lines and more. '.repeat(20) });
  const { rows, row, section, press, focused } = await openTree(page, service);
  const title = '포인트를 쓰면 합계가 바로 줄고 0원 아래로 내려가지 않는다';
  await rows.first().focus();
  await press('PageDown', 'PageDown', 'PageDown');
  await expect.poll(focused).toContain(title);
  await section('환불').focus();
  await press('ArrowLeft', 'F2');
  await page.keyboard.type('Refunds');
  await press('Enter');
  await expect.poll(focused).toContain('Refunds');

  const place = async () => (await row(title).boundingBox())?.y;
  const before = await place();
  await page.getByRole('tab', { name: 'Home' }).click();
  await rows.first().waitFor({ state: 'detached' });
  await page.getByRole('tab', { name: 'Test cases' }).click();
  await expect.poll(place).toBe(before);
  await row(title).getByRole('link').click();
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  await expect.poll(focused).toContain(title);
  expect(await place()).toBe(before);
  expect(await section('Refunds').getAttribute('aria-expanded')).toBe('false');
});
