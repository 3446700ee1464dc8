import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { startApplication } from '../harness/start-application.ts';
import { shellOf } from './shell.fixture.ts';

const dalmuri = '달무리 Dalmuri';
const harbour = '港の窓口 Harbour Desk';

test('back and forward lead over ten places in two projects', async () => {
  const { page, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { project, tab, button, isAt } = shellOf(page);
  const places: [project: string, tab: string][] = [];
  for (const name of [dalmuri, harbour]) {
    await project(name).click();
    await isAt(name, 'Workspace');
    places.push([name, 'Workspace']);
    for (const label of ['Home', 'Test cases', 'Milestones', 'Snapshots']) {
      await tab(label).click();
      places.push([name, label]);
    }
  }

  const waysBack = [
    () => button('Back').click(),
    () => page.keyboard.press('Control+BracketLeft'),
    () => page.keyboard.press('Alt+ArrowLeft'),
    () => desktop.sendAppCommand('browser-backward'),
    () => pressSideButton(page),
  ];
  for (const [step, place] of places.slice(0, -1).reverse().entries()) {
    await waysBack[step % waysBack.length]?.();
    await isAt(...place);
  }
  for (const place of places.slice(1)) {
    await button('Forward').click();
    await isAt(...place);
  }
  expect(await button('Forward').isDisabled()).toBe(true);
});

/** The mouse of the test browser has no button for going back. */
async function pressSideButton(page: Page): Promise<void> {
  await page.evaluate(() => {
    document.body.dispatchEvent(new MouseEvent('mouseup', { button: 3, bubbles: true }));
  });
}

test('the window opens on the last project; another user finds nothing of it', async () => {
  const { page, desktop } = await startApplication({ signedIn: 'seoyeon' });
  const { isAt, project, tab, button } = shellOf(page);
  await project(harbour).click();
  await isAt(harbour);
  await page.reload();
  await isAt(harbour, 'Workspace');

  await tab('Milestones').click();
  await tab('Settings').click();
  await tab('Account').click();
  await button('Sign out').click();
  await desktop.setSystemBrowser({ person: 'haruto' });
  await button('Sign in').click();
  await isAt(dalmuri, 'Workspace');
  expect(await button('Back').isDisabled()).toBe(true);
  const stored = await page.evaluate(() => Object.keys(localStorage));
  expect(stored.filter((key) => key.includes('usr_seoyeon'))).toEqual([]);
});

test('while the service is down the window keeps what it shows, and recovers by itself', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-service-'));
  const options = { database: join(folder, 'service.sqlite'), certificateFolder: folder };
  const service = await startService(options);
  const { page } = await startApplication({ service, signedIn: 'seoyeon' });
  const { projects, project, tab, isAt } = shellOf(page);
  await project(harbour).click();
  await isAt(harbour, 'Workspace');

  await service.stop();
  const sign = projects.getByRole('button', { name: /^Reload/ });
  await sign.waitFor();
  await tab('Milestones').click();
  await isAt(harbour, 'Milestones');

  const again = await startService({ ...options, port: Number(new URL(service.origin).port) });
  onTestFinished(async () => {
    await again.stop();
    removeFolder(folder);
  });
  await sign.waitFor({ state: 'hidden' });
  await project(dalmuri).click();
  await isAt(dalmuri);
});

test('forty projects are all within reach of the keyboard', async () => {
  const service = await startService({ sample: 'empty' });
  onTestFinished(() => service.stop());
  for (let number = 40; number > 0; number -= 1) {
    const title = `Project ${number}`;
    const noTargets = { webUrl: null, androidPackage: null, iosBundleId: null };
    const body = { title, description: '', ...noTargets, idempotencyKey: crypto.randomUUID() };
    await service.control.as('emma', 'POST', '/api/projects', body);
  }
  const { page } = await startApplication({ service, signedIn: 'emma' });
  const { projects, isAt } = shellOf(page);
  await isAt('Project 1');

  await page.keyboard.press('Control+9');
  await isAt('Project 9');
  await projects.locator('[aria-current]').focus();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await isAt('Project 10');
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await isAt('Project 40');
  const [rail, last] = [await projects.boundingBox(), await projects.locator('[aria-current]').boundingBox()];
  expect(last?.y).toBeLessThan(rail?.height ?? 0);
});

test('a chosen theme holds for the whole window, whatever the system uses', async () => {
  const { page } = await startApplication({ signedIn: 'seoyeon' });
  const frame = page.locator('.vostrel-desktop-shell');
  const colour = () => frame.evaluate((element) => getComputedStyle(element).backgroundColor);
  await shellOf(page).tab('Settings').click();
  const light = await colour();
  await page.getByText('Dark mode').click();
  await vi.waitFor(async () => expect(await colour()).not.toBe(light));
});
