/*
 * Checks a running fixture application from two sides: Playwright evaluates functions in its page,
 * while the shell's controls press the tray, close the window and report what happened. One shell
 * and one page serve all the tests, so what a test leaves behind, such as an opened address or a
 * hidden window, is there for the next. Quitting at the end is a check too, as the process has to
 * end with code 0.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { drivePages } from '../test/drive-pages.ts';
import { removeFolder } from '../test/remove-folder.ts';
import { launchShell, type RunningShell } from './launch.ts';

type Bridge = {
  switches: string[];
  send(channel: string, value?: unknown): Promise<unknown>;
  onHello(callback: (who: string) => void): void;
};
/**
 * Exists only in the page, where page.evaluate runs the functions that name it. Used directly in a
 * test's body it would throw a ReferenceError.
 */
declare const bridge: Bridge;

const options = {
  main: join(import.meta.dirname, 'fixture/main.ts'),
  applicationFolder: join(import.meta.dirname, '../..'),
  profile: mkdtempSync(join(tmpdir(), 'vostrel-shell-')),
  locale: 'ko-KR',
};

let shell: RunningShell;
let page: Page;

beforeAll(async () => {
  shell = launchShell(options);
  const { context } = await drivePages(shell.controls);
  page = context.pages()[0] as Page;
  // The window starts with an empty page, so the fixture's link shows that its document has
  // arrived.
  await page.waitForSelector('#away');
});

afterAll(async () => {
  await shell.controls.quit();
  // Waits for the process to end before its profile folder is removed.
  expect(await shell.ended).toBe(0);
  removeFolder(options.profile);
});

test('carries values, bytes, failures and events between page and main process', async () => {
  const replies = await page.evaluate(async () => {
    const bytes = (await bridge.send('echo', { image: new Uint8Array([0, 128, 255]) })) as {
      image: Uint8Array;
    };
    // Listens before the race below. If no event comes by itself, the echo settles first and gives
    // 'no event yet'.
    const hello = new Promise((resolve) => bridge.onHello(resolve));
    return {
      bytes: bytes.image instanceof Uint8Array && [...bytes.image],
      nothing: await bridge.send('echo', undefined),
      failure: await bridge.send('fail').catch((error: Error) => error.message),
      unknown: await bridge.send('no-such').catch((error: Error) => error.message),
      functions: await Promise.all([
        bridge.send('function').catch((error: Error) => error.message),
        bridge.send('echo', [() => {}]).catch((error: Error) => error.message),
      ]),
      switches: bridge.switches,
      language: navigator.language,
      size: [innerWidth, innerHeight],
      hello: await Promise.race([hello, bridge.send('echo', 'no event yet')]),
    };
  });
  // 128 and 255 are no valid UTF-8 on their own, so bytes carried as text would come back changed.
  expect(replies).toEqual({
    bytes: [0, 128, 255],
    nothing: undefined,
    failure: expect.stringContaining('CODE_OF_FAILURE'),
    unknown: expect.stringContaining('No handler'),
    functions: Array(2).fill(expect.stringContaining('could not be cloned')),
    switches: ['--a-switch'],
    language: 'ko-KR',
    size: [900, 700],
    hello: 'no event yet',
  });
  const hello = page.evaluate(() => new Promise((resolve) => bridge.onHello(resolve)));
  // The listener above is not awaited, as it settles only after the press. This round trip through
  // the page lets it register first.
  await page.evaluate(() => bridge.send('echo'));
  await shell.controls.pressTray('Say hello');
  expect(await hello).toBe('you');
});

test('knows the algorithms and runs the scripts that Electron would', async () => {
  const send = (channel: string, value: unknown) =>
    page.evaluate(([name, given]) => bridge.send(name, given), [channel, value] as const);
  expect(await send('hash', 'sha256')).toMatch(/^e3b0c442/);
  expect(await send('script', { ELECTRON_RUN_AS_NODE: '1' })).toBe(0);
  await expect(send('hash', 'blake2b512')).rejects.toThrow('not supported');
  await expect(send('script', {})).rejects.toThrow('ELECTRON_RUN_AS_NODE');
});

test('leaves nothing of the raw connection to the page or its frames', async () => {
  // Runs inside the frame it is given to, and finds names that are not enumerable as well.
  const traces = () => Object.getOwnPropertyNames(globalThis).filter((name) => /^shell|^bridge$/.test(name));
  expect(await page.evaluate(traces)).toEqual(['bridge']);
  expect(await page.frames()[1]?.evaluate(traces)).toEqual([]);
});

test('opens no window, and navigates only where the application lets it', async () => {
  await page.click('#outside');
  // The click returns before the main process has passed the address on, hence the polling.
  await vi.waitFor(async () =>
    expect(await shell.controls.addressesOpened()).toEqual(['https://outside.example/guide']),
  );
  await page.click('#away');
  await page.evaluate(() => bridge.send('echo'));
  expect(await shell.controls.windows()).toMatchObject([{ address: expect.stringMatching(/page\.html$/) }]);
  expect(page.context().pages()).toHaveLength(1);
});

test('a second start shows the hidden window again and ends', async () => {
  await shell.controls.closeWindow();
  expect(await shell.controls.windows()).toMatchObject([{ isVisible: false }]);
  // The same options mean the same profile, which makes this the second start.
  expect(await launchShell(options).ended).toBe(0);
  await vi.waitFor(async () => expect(await shell.controls.windows()).toMatchObject([{ isVisible: true }]));
});
