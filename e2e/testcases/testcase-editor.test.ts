import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { shellOf } from '../desktop/shell.fixture.ts';
import { openAccount } from '../harness/account.ts';
import { startApplication } from '../harness/start-application.ts';
import { compose, openTestCases } from './testcase-editor.fixture.ts';

/** One of the sample's test cases, with three steps. */
const known = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';
const payment = [
  ['ㄱ', '겨', '결'],
  ['ㅈ', '제'],
];

test('test cases are written one after the other without leaving the keyboard', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { editor, textbox, save, isSaved, stored } = await openTestCases(page, service);
  const section = page.getByRole('tree', { name: 'Sections' }).getByRole('treeitem').first();
  const reach = async (target: Locator, key = 'Tab') => {
    const hasFocus = () => target.evaluate((element) => element === document.activeElement);
    for (let left = 30; !(await hasFocus()); left--) {
      if (left === 0) expect.fail(`${key} doesn't lead to ${target}`);
      await page.keyboard.press(key);
    }
  };
  const write = async (key?: string) => {
    await reach(section.getByRole('button', { name: 'Section menu' }), key);
    await page.keyboard.press('Enter');
    await reach(page.getByRole('menuitem', { name: 'Add test case' }), 'ArrowDown');
    await page.keyboard.press('Enter');
    await reach(textbox('Title'));
  };

  await write();
  await compose(page, ...payment);
  await reach(page.getByRole('combobox', { name: 'Labels' }));
  await compose(page, ...payment);
  await page.keyboard.press(',');
  await compose(page, ['ㄴ', '나']);
  await reach(textbox('Instructions'));
  await page.keyboard.type('- Choose a card');
  await page.keyboard.press('Enter');
  await compose(page, ...payment);
  await page.keyboard.press('Tab');
  await page.keyboard.type('Paid');

  const choose = editor.getByRole('button', { name: 'Choose designs' });
  const picker = page.getByRole('dialog', { name: 'Connect designs' });
  await reach(choose);
  await page.keyboard.press('Enter');
  await picker.waitFor();
  await compose(page, ['ㅇ'], ['ㄹ']);
  await picker.getByRole('button', { name: 'Welcome' }).waitFor({ state: 'detached' });
  for (const name of ['휴대폰 번호 입력', '인증번호 입력']) {
    await reach(picker.getByRole('button', { name }));
    await page.keyboard.press('Space');
  }
  await reach(picker.getByRole('button', { name: 'Connect 2 designs' }));
  await page.keyboard.press('Enter');
  await picker.waitFor({ state: 'hidden' });
  await reach(editor.getByRole('button', { name: 'Disconnect 휴대폰 번호 입력' }));
  await page.keyboard.press('Enter');
  await expect.poll(() => choose.evaluate((element) => element === document.activeElement)).toBe(true);
  await save();
  await isSaved();

  const written = stored('결제');
  expect(written).toMatchObject({
    labels: ['결제', '나'],
    type: 'FUNCTIONAL',
    testCaseSectionId: expect.any(String),
    steps: [
      {
        title: null,
        descriptionHTML: expect.stringContaining('<li><p>Choose a card</p></li><li><p>결제</p></li>'),
        expectedResultHTML: '<p>Paid</p>',
      },
    ],
  });
  const links = service.control.records.testCaseDesigns.where({ testCaseId: written.id ?? '' });
  expect(links.all()).toMatchObject([{ stepId: written.steps[0]?.id, designId: 'dsg_code' }]);

  // It stands at the end of a long section.
  const row = page.locator('[data-testcase-id]:focus', { hasText: '결제' });
  await expect.poll(() => row.count()).toBe(1);
  const { y = 0 } = (await row.boundingBox()) ?? {};
  expect(y).toBeLessThan(await page.evaluate(() => innerHeight));
  await write('Shift+Tab');
});

test('typed text survives a service that is late or fails, and undoes nothing that a colleague has written', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { edit, editor, textbox, save, isSaved, stored, changeElsewhere } = await openTestCases(
    page,
    service,
  );
  const { button } = shellOf(page);
  const route = 'PATCH /api/testcases/:testCaseId';
  await edit(known);
  await textbox('Instructions', 1).click();
  await page.keyboard.press('End');
  await page.keyboard.type(' twice');

  const heal = control.fail(route, 503);
  await save();
  await editor.getByRole('alert').waitFor();
  heal();
  // The focus is back where it was.
  await page.keyboard.type(' or more');

  const title = 'Renamed in another window';
  await changeElsewhere(known, ([first, ...steps]) => ({
    title,
    steps: [{ ...first, title: 'Theirs' }, ...steps],
  }));
  const late = Promise.withResolvers<void>();
  control.delay(route, late.promise, { times: 1 });
  await save();
  await expect.poll(() => button('Cancel').isDisabled()).toBe(true);
  await save();
  // What is typed meanwhile isn't stored with it, so the form stays.
  await page.keyboard.type(' still');
  late.resolve();
  await expect.poll(() => button('Cancel').isDisabled()).toBe(false);
  const texts = [{ title: 'Theirs' }, { descriptionHTML: expect.stringContaining('twice or more</p>') }, {}];
  expect(stored(title).steps).toMatchObject(texts);
  await save();
  await isSaved();
  expect(stored(title).steps[1]?.descriptionHTML).toContain('twice or more still</p>');
  await page.getByRole('heading', { name: title }).waitFor();
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  // The list goes on where the test case was opened.
  await page.locator('[data-testcase-id]:focus', { hasText: title }).waitFor();

  await edit(title);
  await textbox('Title').fill('Mine');
  await changeElsewhere(title, () => ({ title: 'Theirs', references: 'Theirs too' }));
  await save();
  const choice = page.getByRole('group', { name: 'Title' });
  await choice.getByText('Theirs').waitFor();
  expect(stored('Theirs').references).toBe('Theirs too');
  await choice.getByRole('button', { name: 'Keep mine' }).click();
  await save();
  await isSaved();
  expect(stored('Mine').references).toBe('Theirs too');
});

test('what was typed when the session ended waits for the same user alone', async () => {
  const { page, service, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { edit, editor, textbox, save, isSaved, stored } = await openTestCases(page, service);
  const before = { ...stored(known), updatedAt: expect.anything(), steps: expect.anything() };
  await edit(known);
  await textbox('References').fill('Half an hour of work');
  await textbox('Instructions').click();
  await page.keyboard.type('Typed ');
  const heal = service.control.fail('PATCH /api/testcases/:testCaseId', 401);
  await save();
  const signIn = page.getByRole('button', { name: 'Sign in' });
  await signIn.waitFor();
  heal();

  await desktop.setSystemBrowser({ person: 'Emma' });
  await signIn.click();
  const account = await openAccount(page);
  expect(await editor.count()).toBe(0);
  await account.getByRole('button', { name: 'Sign out' }).click();
  await desktop.setSystemBrowser({ person: '서연' });
  await signIn.click();
  await textbox('Instructions').waitFor();
  expect(await textbox('References').inputValue()).toBe('Half an hour of work');
  await save();
  await isSaved();
  expect(stored(known)).toEqual({ ...before, references: 'Half an hour of work' });
  expect(stored(known).steps[0]?.descriptionHTML).toContain('Typed ');
});

test('a create whose reply was lost happens once', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { write, editor, textbox, save, isSaved } = await openTestCases(page, service);
  await write();
  await textbox('Title').fill('Once');
  service.control.loseReply('POST /api/testcases', { times: 1 });
  await save();
  await editor.getByRole('alert').waitFor();
  const late = Promise.withResolvers<void>();
  service.control.delay('POST /api/testcases', late.promise, { times: 1 });
  await save();
  await page.keyboard.type(' and no more');
  late.resolve();
  await editor.getByRole('button', { name: 'Edit', exact: true }).waitFor();
  await save();
  await isSaved();
  expect(service.control.records.testCases.where({ title: 'Once' }).count()).toBe(0);
  expect(service.control.records.testCases.where({ title: 'Once and no more' }).count()).toBe(1);
});

test('what is typed before the rich-text editor has loaded is part of the text', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const gate = Promise.withResolvers<void>();
  await page.route(/shared-rich-text-editor.*js/, async (route) => {
    await gate.promise;
    await route.continue();
  });
  // Only a page that is loaded anew asks the route above for its files.
  await page.reload();
  const { edit, textbox, save, isSaved, stored } = await openTestCases(page, service);
  await edit(known);
  await textbox('Instructions').click();
  await compose(page, ...payment);
  expect(await page.locator('.ProseMirror').count()).toBe(0);
  gate.resolve();
  await textbox('Instructions', 1).click();
  await page.locator('.ProseMirror').waitFor();
  await textbox('Instructions').click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('!');
  await save();
  await isSaved();
  expect(stored(known).steps[0]?.descriptionHTML).toMatch(/<\/p><p>결제!<\/p>$/);
});

test('text from elsewhere keeps its words and lines when it is edited', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { edit, textbox, save, isSaved, stored } = await openTestCases(page, service);
  const [step] = stored(known).steps;
  if (!step) throw new Error('The sample has changed');
  const descriptionHTML = `<div>Open the  app</div><div>Log in</div>
    <table><tr><td>ID</td><td>PW</td></tr><tr><td>mina</td><td>1234</td></tr></table><pre>{\n  "a": 1<br>}</pre>`;
  service.control.records.testCaseSteps.change(step, { descriptionHTML });
  await edit(known);
  await textbox('Instructions').click();
  await page.keyboard.type('!');
  await save();
  await isSaved();
  expect(stored(known).steps[0]?.descriptionHTML?.replace('!', '')).toBe(
    '<p>Open the  app</p><p>Log in</p><p>ID\tPW</p><p>mina\t1234</p><pre><code>{\n  "a": 1\n}</code></pre>',
  );
});
