import { expect, test } from 'vitest';
import { startApplication } from './harness/start-application.ts';
import { compose, openTestCases } from './testcase-editor.fixture.ts';
import { workspaceOf } from './workspace-page.fixture.ts';

/** One of the sample's test cases, with three steps. */
const known = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';
const payment = [
  ['ㄱ', '겨', '결'],
  ['ㅈ', '제'],
];

test('a test case is written from the title to the last step without leaving the keyboard', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { write, textbox, save, isSaved, stored } = await openTestCases(page, service);
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await write();
  await textbox('Title').waitFor();

  await compose(page, ...payment);
  await page.getByRole('combobox', { name: 'Labels' }).focus();
  await compose(page, ...payment);
  await press(',');
  await compose(page, ['ㄴ', '나']);

  await textbox('Step name').focus();
  await press('Tab');
  await compose(page, ...payment);
  await press('Tab');
  await page.keyboard.type('Paid');
  await press('Tab', 'Enter');
  const picker = page.getByRole('dialog', { name: 'Connect designs' });
  await picker.waitFor();
  await compose(page, ['ㅇ'], ['ㅈ']);
  await picker.getByRole('button', { name: 'Welcome' }).waitFor({ state: 'detached' });
  await picker.getByRole('button', { name: '인증번호 입력' }).click();
  await picker.getByRole('button', { name: 'Connect 1 designs' }).click();
  await picker.waitFor({ state: 'hidden' });
  await save();
  await isSaved();

  const written = stored('결제');
  expect(written).toMatchObject({
    labels: ['결제', '나'],
    type: 'FUNCTIONAL',
    testCaseSectionId: expect.any(String),
    steps: [{ title: null, descriptionHTML: '<p>결제</p>', expectedResultHTML: '<p>Paid</p>' }],
  });
  const links = service.control.records.testCaseDesigns.where({ testCaseId: written.id ?? '' });
  expect(links.all()).toMatchObject([{ stepId: written.steps[0]?.id, designId: 'dsg_code' }]);
});

test('typed text survives a service that is late, fails, and has a newer version of the test case', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  const { edit, editor, textbox, save, isSaved, stored } = await openTestCases(page, service);
  const { button } = workspaceOf(page);
  const route = 'PATCH /api/testcases/:testCaseId';
  await edit(known);
  await textbox('Instructions', 1).click();
  await page.keyboard.press('End');
  await page.keyboard.type(' twice');
  const isKept = async (text: string) => expect(await textbox('Instructions', 1).innerText()).toContain(text);

  const heal = control.fail(route, 503);
  await save();
  await editor.getByRole('alert').waitFor();
  heal();
  // The focus is back where it was.
  await page.keyboard.type(' or more');
  await isKept(' twice or more');

  const { id, projectId, updatedAt } = stored(known);
  const title = 'Renamed in another window';
  const change = { projectId, title, expectedUpdatedAt: updatedAt };
  const elsewhere = await control.as('seoyeon', 'PATCH', `/api/testcases/${id}`, change);
  expect(elsewhere.status).toBe(200);
  await save();
  await page.getByText('Another change was saved first').waitFor();
  await isKept(' twice or more');
  expect(stored(title).steps[1]?.descriptionHTML).not.toContain('twice');

  await button('Cancel').click();
  await button('Discard changes').click();
  await edit(title);
  await textbox('Instructions', 1).click();
  await page.keyboard.type('Merged ');
  const late = Promise.withResolvers<void>();
  control.delay(route, late.promise, { times: 1 });
  await save();
  await expect.poll(() => button('Cancel').isDisabled()).toBe(true);
  await save();
  late.resolve();
  await isSaved();
  expect(stored(title).steps[1]?.descriptionHTML).toContain('Merged');
  expect(control.requests(route).map(({ status }) => status)).toEqual([503, 200, 409, 200]);
});

test('a create whose reply was lost happens once', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { write, editor, textbox, save, isSaved } = await openTestCases(page, service);
  await write();
  await textbox('Title').fill('Once');
  service.control.loseReply('POST /api/testcases', { times: 1 });
  await save();
  await editor.getByRole('alert').waitFor();
  await save();
  await isSaved();
  expect(service.control.records.testCases.where({ title: 'Once' }).count()).toBe(1);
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
