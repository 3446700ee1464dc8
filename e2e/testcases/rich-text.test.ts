/*
 * Drives the rich-text editor in the running application and compares what the service has stored
 * afterwards. Most tests go through `editTexts`, which plants texts in the records of one sample
 * test case, opens its form and hands back the page, the service and readers for both sides. They
 * then type or paste, save, wait until the form has gone, and only then read the stored texts.
 * Tests about slow pictures hold the upload route with a promise and release it at the moment that
 * matters.
 */
import { expect, test } from 'vitest';
import { expectQuestions } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { openPlan } from '../milestones/runner.fixture.ts';
import { paste, pasted, written } from './rich-text.fixture.ts';
import { compose, openTestCases } from './testcase-editor.fixture.ts';

const known = '틀린 인증번호를 다섯 번 입력하면 10분 동안 막힌다';

/**
 * Method and path, the key by which `service.control` delays or fails a request.
 */
const upload = 'POST /api/file/upload-sessions';
const picture: [type: string, bytes: number] = ['image/png', 0];
/**
 * How an uploaded picture looks once `storedTexts` has masked its key.
 */
const image = '<img src="/api/file?key=…">';
/** Within a text. */
const firstLetter = { position: { x: 13, y: 18 } };

/** The sample's test case with these texts as its instructions, open in the form. */
async function editTexts(texts: string[]) {
  // The records are changed before the form opens, so that it starts with these texts.
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const screen = await openTestCases(page, service);
  const { testCaseSteps } = service.control.records;
  const { id: testCaseId = '', steps } = screen.stored(known);
  for (const [displayOrder, descriptionHTML] of texts.entries()) {
    // Texts meet steps by position: the first ones overwrite the sample's steps, further ones are
    // added. Steps beyond the last text stay as they were, which is why tests with fewer texts
    // look only at the first results.
    const step = steps[displayOrder];
    if (step) testCaseSteps.change(step, { descriptionHTML });
    else
      testCaseSteps.add({ testCaseId, title: null, expectedResultHTML: null, displayOrder, descriptionHTML });
  }
  await screen.edit(known);
  return {
    ...screen,
    page,
    service,
    text: (index: number) => screen.textbox('Instructions', index),
    // Reads the records anew at each call. Keys that begin with `uploads` differ from run to run
    // and become `…`, up to the closing quote; a key such as `a` from the samples is left alone,
    // and a missing text counts as empty.
    storedTexts: () =>
      screen
        .stored(known)
        .steps.map(({ descriptionHTML }) => (descriptionHTML ?? '').replace(/(?<=key=)uploads[^"]+/g, '…')),
  };
}

test('what people bring along from other programs is stored as the text that it is', async () => {
  // One empty step for each sample, so that no paste can affect the result of another.
  const { page, text, save, isSaved, storedTexts } = await editTexts(pasted.map(() => ''));
  for (const [index, [, copied]] of pasted.entries()) {
    // `paste` sends its event to the focused element, so the click has to come first.
    await text(index).click();
    await paste(page, copied);
  }
  // Among the samples, only the word processor's HTML has a picture with a `file:` address, and
  // its expected text has none.
  await page.getByText('Pictures left out of the pasted text: 1.').waitFor();
  await save();
  await isSaved();
  const stored = storedTexts();
  // Keyed by program, so that a failure names the one whose text differs.
  expect(Object.fromEntries(pasted.map(([from], index) => [from, stored[index]]))).toEqual(
    Object.fromEntries(pasted.map(([from, , expected]) => [from, expected])),
  );
});

test('a changed word leaves the rest of a text as another client wrote it', async () => {
  const texts = written.map((entry) => (typeof entry === 'string' ? [entry, entry] : entry));
  // The word to be changed stands in a paragraph of its own, so any difference behind it comes
  // from loading and saving, not from the typing.
  const { page, text, save, isSaved, storedTexts } = await editTexts(
    texts.map(([html]) => `<p>Word</p>${html}`),
  );
  for (const index of texts.keys()) {
    await text(index).click(firstLetter);
    await page.keyboard.type('Other ');
  }
  await save();
  await isSaved();
  expect(storedTexts()).toEqual(texts.map(([, edited]) => `<p>Other Word</p>${edited}`));
});

test('pictures that arrive late find their places, and nobody loses them by saving or leaving', async () => {
  const texts = ['', '<p>Keep me</p><p>Replace me</p>', ''];
  const { page, service, text, save, isSaved, storedTexts } = await editTexts(texts);
  const late = Promise.withResolvers<void>();
  // Has to be in place before the first paste, or the upload would be over before anything is
  // typed.
  service.control.delay(upload, late.promise);

  await text(0).click();
  await page.keyboard.type('lo');
  // Pasted in the middle of a word: `lo` and `gin ` must end up on either side of both pictures.
  await paste(page, { files: [picture, picture] });
  await page.keyboard.type('gin ');
  // Syllables are composed while the uploads are pending, so the places kept for the pictures must
  // not disturb an input method.
  await compose(page, ['ㄱ', '겨', '결'], ['ㅈ', '제']);
  await text(1).click();
  await page.keyboard.press('Control+End');
  // Selects the second paragraph, which the picture is to replace. The check below finds it still
  // there, since the replacement waits for the upload.
  await page.keyboard.press('Shift+Home');
  await paste(page, { files: [picture] });
  await page.keyboard.type('on');
  expect(await text(1).innerText()).toContain('Replace me');
  await expectQuestions(page, { Cancel: () => page.getByRole('button', { name: 'Cancel' }).click() });

  // Text that is selected when the pictures arrive stays.
  await text(1).click(firstLetter);
  // Saving starts while the uploads are held. `Please ` is typed after that and is still expected
  // in storage, so the form has to save what it holds when the pictures are in.
  await save();
  await page.keyboard.type('Please ');
  await page.keyboard.press('Shift+End');
  late.resolve();
  await isSaved();
  expect(storedTexts()).toEqual([
    `<p>lo</p>${image}${image}<p>gin 결제</p>`,
    `<p>Please Keep me</p>${image}<p>on</p>`,
    '',
  ]);
});

test('a form that was given up with a picture on its way holds up no other', async () => {
  const { page, service, text, save, isSaved, storedTexts } = await editTexts(['<p>a</p>']);
  const late = Promise.withResolvers<void>();
  service.control.delay(upload, late.promise);
  await text(0).click();
  await paste(page, { files: [picture] });
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'Discard changes' }).click();
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await text(0).click(firstLetter);
  await page.keyboard.type('b');
  await save();
  await isSaved();
  expect(storedTexts()[0]).toBe('<p>ba</p>');
  // Released only after the second form was saved, which shows that its saving did not wait for
  // the abandoned upload.
  late.resolve();
});

test('a picture that can’t be stored is refused with its reason, and the text that it would replace stays', async () => {
  const { page, service, text, save, isSaved, storedTexts } = await editTexts(['<p>Keep me</p>']);
  await text(0).click();
  await page.keyboard.press('Control+a');
  // 10 MB are 10 × 1024 × 1024 = 10_485_760 bytes, so the first file is just too large. The second
  // is refused for its type.
  await paste(page, {
    files: [
      ['image/png', 10_485_761],
      ['image/svg+xml', 0],
    ],
  });
  await page.getByText('1.png: Files must be 10 MB or smaller.').waitFor();
  await page.getByText('2.svg+xml: Only JPEG, PNG, WebP, and GIF images can be uploaded.').waitFor();
  service.control.fail(upload, 400, 'api.error.file.quotaExceeded', { times: 1 });
  await paste(page, { files: [picture] });
  await page.getByText('The file storage quota has been exceeded.').waitFor();
  // Everything was selected before the first paste. `Keep me!` shows that typing after the
  // refusals goes behind the text instead of replacing it.
  await page.keyboard.type('!');
  await save();
  await isSaved();
  expect(storedTexts()[0]).toBe('<p>Keep me!</p>');
});

test('text copied from a test case’s page keeps its pictures, columns and numbers', async () => {
  const html = '<ol><li><p>One</p></li><li><p>Two</p></li></ol><p></p><p>ID\tPW</p>';
  const { page, text, save, isSaved, storedTexts } = await editTexts([html, '']);
  await text(0).click();
  await page.keyboard.press('Control+End');
  await paste(page, { files: [picture] });
  await save();
  await isSaved();
  const shown = page.locator('.vostrel-testcase-steps .vostrel-shared-rich-text__view').first();
  // The picture has to be shown before the selection is copied, or the copy could lack it.
  await shown.locator('img[src]').waitFor();
  await shown.evaluate((view) => getSelection()?.selectAllChildren(view));
  await page.keyboard.press('Control+c');
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await text(1).click();
  await page.keyboard.press('Control+v');
  await page.getByRole('textbox', { name: 'References' }).click();
  // A plain field takes the text format of the same copy: numbers are written out, the empty
  // paragraph leaves a blank line, the tab stays and the picture adds nothing.
  await page.keyboard.press('Control+v');
  expect(await page.getByRole('textbox', { name: 'References' }).inputValue()).toBe(
    '1. One\n2. Two\n\nID\tPW',
  );
  await save();
  await isSaved();
  expect(storedTexts().slice(0, 2)).toEqual([`${html}${image}`, `${html}${image}`]);
});

test('a link whose address was typed without its beginning leads to the same place for everybody', async () => {
  const { page, text, save, isSaved, storedTexts } = await editTexts(['<p>Help</p>']);
  await text(0).click();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+k');
  await page.getByRole('textbox', { name: 'Link address' }).fill('www.example.com/help');
  await page.keyboard.press('Enter');
  await save();
  await isSaved();
  expect(storedTexts()[0]).toMatch(/^<p><a [^>]*href="https:\/\/www\.example\.com\/help">Help<\/a><\/p>$/);
});

test('a memo is added with the picture that is still on its way', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { control } = service;
  await openPlan(page, '2.4', 'iOS 회귀 테스트', '결제');
  await page.getByRole('button', { name: '계좌이체로 침대 두 개를 결제한다', exact: true }).click();
  const late = Promise.withResolvers<void>();
  control.delay(upload, late.promise);
  await page.getByRole('textbox', { name: 'Enter a memo' }).click();
  await page.keyboard.type('See');
  await paste(page, { files: [picture] });
  await page.getByRole('button', { name: 'Add memo' }).press('Enter');
  // Going to another tab has to raise a question while the memo's picture is pending.
  await expectQuestions(page, { 'Test cases': () => page.getByRole('tab', { name: 'Test cases' }).click() });
  late.resolve();
  // Text and picture have to turn up in the same list item, so the memo was not added without its
  // picture.
  await page.getByRole('listitem').filter({ hasText: 'See' }).getByRole('img').waitFor();
});
