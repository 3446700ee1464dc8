import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { expectQuestions } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';

const projectId = 'prj_dalmuri';
const picture = readFileSync(join(import.meta.dirname, '../../renderer/shell/login-logo.png'));

/** Each file has bytes of its own behind the picture. */
const png = (name: string, buffer = Buffer.concat([picture, Buffer.from(name)])) => ({
  name,
  mimeType: 'image/png',
  buffer,
});

const fileInput = (page: Page) => page.locator('.vostrel-design-editor input[type=file]');

async function openCreation(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Add design' }).first().click();
  await page.getByRole('menuitem', { name: 'Register manually' }).click();
  await page.getByRole('heading', { name: 'Design information' }).waitFor();
}

test('of many images those that fail are named, and the others become designs', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { designs } = service.control.records;
  const countDesigns = () => designs.where({ projectId }).count();
  const before = countDesigns();
  await openCreation(page);

  const files = Array.from({ length: 40 }, (_, index) => png(`screen-${index + 1}.png`));
  files[4] = png('no-picture.png', Buffer.from('text'));
  files[39] = png('empty.png', Buffer.alloc(100));
  files[7] = png('회원가입.png'.normalize('NFD'));
  service.control.fail('POST /api/file/upload-sessions', 400, 'api.error.file.uploadInputInvalid', {
    times: 1,
  });
  service.control.loseReply('POST /api/designs', { times: 1 });
  await fileInput(page).setInputFiles(files);
  await page.getByText('Succeeded 37 · Failed 3').waitFor();
  const failures = page.locator('.vostrel-design-editor__failures');
  for (const name of ['screen-1.png', 'no-picture.png', 'empty.png'])
    await failures.getByText(`${name}: `).waitFor();
  await vi.waitFor(() => expect(countDesigns()).toBe(before + 37));
  expect(designs.where({ title: 'Design - 회원가입' }).count()).toBe(1);

  // What follows a refused design is not sent, and must not pass for saved.
  await page.getByText('Drop images here or click to choose').waitFor();
  service.control.fail('POST /api/designs', 400, 'api.error.design.inputInvalid', { times: 1 });
  await fileInput(page).setInputFiles([png('a.png'), png('b.png')]);
  await page.getByText('Succeeded 0 · Failed 2').waitFor();
  await failures.getByText('b.png: ').waitFor();
  expect(countDesigns()).toBe(before + 37);

  // What is stored already, with or without an answer, doesn't become a second design when its file is chosen again.
  await page.getByText('Drop images here or click to choose').waitFor();
  const others = ['c.png', 'd.png', 'e.png'].map((name) => png(name));
  service.control.fail('POST /api/designs', 400, 'api.error.design.inputInvalid', { times: 1 });
  service.control.loseReply('POST /api/designs', { times: 1 });
  await fileInput(page).setInputFiles(others);
  await page.getByText('Succeeded 0 · Failed 3').waitFor();
  await page.getByText('Drop images here or click to choose').waitFor();
  await fileInput(page).setInputFiles([...others.toReversed(), ...files.slice(1, 3)]);
  await fileInput(page).waitFor({ state: 'detached' });
  expect(countDesigns()).toBe(before + 40);
});

test('an image is pasted, kept after a refused save, and replaces the one before', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { designs, files } = service.control.records;
  const departures = () => designs.where({ title: 'Departures' }).first();
  const former = departures()?.imageKey;
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const node = page.locator('.react-flow__node').filter({ hasText: 'Departures' });
  await node.getByRole('button', { name: 'View details' }).press('Enter');
  await page.getByRole('button', { name: 'Replace image' }).click();

  const dialog = page.getByRole('dialog', { name: 'Upload or replace design image' });
  await page.evaluate(async (base64) => {
    const blob = await (await fetch(`data:image/png;base64,${base64}`)).blob();
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': blob })]);
  }, picture.toString('base64'));
  await dialog.getByRole('button', { name: 'Paste from clipboard' }).click();
  await page.getByText('Image pasted from the clipboard.').waitFor();
  await expectQuestions(page, { Escape: () => page.keyboard.press('Escape') });

  service.control.fail('PATCH /api/designs/:designId', 400, 'api.error.design.inputInvalid', { times: 1 });
  const save = dialog.getByRole('button', { name: 'Edit design' });
  await save.click();
  await page.getByRole('button', { name: 'Got it' }).click();
  await save.click();
  await dialog.waitFor({ state: 'hidden' });
  const stored = departures()?.imageKey;
  expect(stored).not.toBe(former);
  await vi.waitFor(() => expect(service.control.requests('DELETE /api/file')).toHaveLength(1));
  expect(files.where({ key: stored ?? '' }).count()).toBe(1);
});
