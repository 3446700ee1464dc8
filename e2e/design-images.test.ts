import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startApplication } from './harness/start-application.ts';

const picture = readFileSync(join(import.meta.dirname, '../renderer/core/shell/login-logo.png'));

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

  service.control.fail('PATCH /api/designs/:designId', 400, 'api.error.design.inputInvalid', { times: 1 });
  const save = dialog.getByRole('button', { name: 'Edit design' });
  await save.click();
  await page.getByRole('button', { name: 'Got it' }).click();
  await save.click();
  await dialog.waitFor({ state: 'hidden' });
  const stored = departures()?.imageKey;
  expect(stored).not.toBe(former);
  await vi.waitFor(() => expect(service.control.requests('DELETE /api/file')).toHaveLength(1), 30_000);
  expect(files.where({ key: stored ?? '' }).count()).toBe(1);
});
