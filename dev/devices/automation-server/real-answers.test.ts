import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { removeFolder } from '../../test/remove-folder.ts';
import { takePort } from '../../test/take-port.ts';
import { openDevices } from '../devices.ts';
import { pixel } from '../sample-phones.ts';
import { installAutomationServer } from './install.ts';

const dalmuri = 'example.dalmuri.app';
const elementKey = 'element-6066-11e4-a52e-4f735466cecf';

describe.each(['stand-in', 'appium'] as const)('answers of the server "%s"', (server) => {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-answers-'));
  const { phones, environment } = openDevices(folder, [pixel]);
  const hand = phones.inHand(pixel.serial);
  let origin = '';
  let end = async () => {};

  beforeAll(async () => {
    installAutomationServer(folder, server);
    const engine = join(folder, 'automation-engine');
    const port = await takePort();
    const entry = join(engine, 'node_modules/appium/index.js');
    const program = spawn(process.execPath, [entry, '--address', '127.0.0.1', '--port', `${port}`], {
      env: { ...process.env, ...environment, APPIUM_HOME: join(engine, 'drivers') },
      stdio: 'ignore',
    });
    end = () => new Promise((resolve) => program.once('exit', () => resolve()).kill());
    origin = `http://127.0.0.1:${port}`;
    await vi.waitFor(() => fetch(`${origin}/status`), 60_000);
  });
  afterAll(async () => {
    await end();
    removeFolder(folder);
  });

  /** Asks the server, and answers with its words for what it refuses. */
  async function ask(method: string, path: string, body?: unknown) {
    const headers = { 'content-type': 'application/json' };
    const reply = await fetch(`${origin}${path}`, {
      method,
      headers,
      body: body && JSON.stringify(body),
    } as RequestInit);
    const { value } = (await reply.json()) as { value: { error?: string } };
    return value?.error ?? value;
  }

  async function open(platformName: 'Android' | 'iOS', options = {}) {
    const automationName = platformName === 'iOS' ? 'XCUITest' : 'UiAutomator2';
    const app = platformName === 'iOS' ? 'appium:bundleId' : 'appium:appPackage';
    const alwaysMatch = {
      platformName,
      'appium:automationName': automationName,
      'appium:udid': pixel.serial,
    };
    const started = await ask('POST', '/session', {
      capabilities: { alwaysMatch: { ...alwaysMatch, [app]: dalmuri, ...options } },
    });
    if (typeof started === 'string') throw new Error(started);
    const session = `/session/${(started as { sessionId?: string }).sessionId}`;
    onTestFinished(async () => {
      await ask('DELETE', session);
    });
    const on = async (method: string, path: string, body?: unknown) => ask(method, session + path, body);
    const find = async (using: string, value: string, within = '') => {
      const found = (await on('POST', `${within}/elements`, { using, value })) as Record<string, string>[];
      return found.map((element) => `/element/${element[elementKey]}`);
    };
    return { on, find };
  }

  test('a Compose button has its words inside, and a plain id is no id of the app', async () => {
    hand.describeAs({ madeWith: 'compose', hasTestIds: true });
    const { on, find } = await open('Android');
    expect(await find('id', 'start')).toEqual([]);
    const [button = ''] = await find('xpath', '//*[@resource-id="start"]');
    expect(await on('GET', `${button}/text`)).toBe('');
    const inner = await find('xpath', './/*', button);
    expect(await Promise.all(inner.map((one) => on('GET', `${one}/text`)))).toEqual(['Get started', '']);
    expect(await on('GET', `${button}/attribute/actions`)).toBe('invalid argument');
  });

  test('a Flutter field takes a text only with the focus, and adds it to what stands there', async () => {
    hand.describeAs({ madeWith: 'flutter' });
    const { on, find } = await open('Android');
    hand.touch({ trail: [{ screen: 'login' }] });
    const [field = ''] = await find('xpath', '//android.widget.EditText');
    const type = (text: string) => on('POST', `${field}/value`, { text });
    const takesText = () => find('xpath', `/*[contains(@actions, 'ACTION_SET_TEXT')]`, field);
    await on('POST', '/appium/settings', { settings: { includeA11yActionsInPageSource: true } });
    expect(await takesText()).toEqual([]);
    expect(await type('lost')).toBeNull();
    expect(await on('GET', `${field}/text`)).toBe('lost');
    expect(await on('GET', `${field}/attribute/focused`)).toBe('false');
    await on('POST', `${field}/click`, {});
    expect(await on('GET', `${field}/attribute/focused`)).toBe('true');
    expect(await takesText()).toEqual([field]);
    for (const text of ['Alice', 'Robert']) await type(text);
    expect(await on('GET', `${field}/text`)).toBe('AliceRobert');
    await on('POST', `${field}/clear`, {});
    expect(hand.state?.typed.login_email).toBe('');
  });

  test('a session begins in front of a permission question only if its package was awaited', async () => {
    hand.describeAs({ asksAtStart: true });
    await expect(open('Android')).rejects.toThrow('session not created');
    const awaited = `${dalmuri},*.permissioncontroller`;
    const { on, find } = await open('Android', { 'appium:appWaitPackage': awaited });
    const [allow = ''] = await find('xpath', '//android.widget.Button[1]');
    await on('POST', `${allow}/click`, {});
    expect(await find('id', 'start')).toHaveLength(1);
  });

  test('the question above an iPhone app is there only for a driver that respects it', async () => {
    hand.describeAs({ madeWith: 'uikit', asksAtStart: true });
    const { on, find } = await open('iOS');
    const start = 'name == "Get started" AND accessible == 1';
    const [button = ''] = await find('-ios predicate string', start);
    expect(await on('GET', '/alert/text')).toContain('Notifications');
    expect(await find('xpath', '/XCUIElementTypeApplication')).toHaveLength(1);
    expect(await find('accessibility id', 'Get started')).toHaveLength(2);
    await on('POST', `${button}/click`, {});
    expect(await find('-ios predicate string', start)).toEqual([button]);

    await on('POST', '/appium/settings', { settings: { respectSystemAlerts: true } });
    expect(await find('-ios predicate string', start)).toEqual([]);
    expect(await on('POST', '/execute/sync', { script: 'mobile: activeAppInfo', args: [] })).toMatchObject({
      bundleId: 'com.apple.springboard',
    });
    const [allow = ''] = await find('xpath', '//XCUIElementTypeAlert//XCUIElementTypeButton[@name="Allow"]');
    await on('POST', `${allow}/click`, {});
    expect(await on('GET', '/alert/text')).toBe('no such alert');
    expect(await find('-ios predicate string', start)).toEqual([button]);
  });

  test('a search waits for a screen that never rests, for as long as the session was told', async () => {
    hand.describeAs({ neverRests: true });
    const { on, find } = await open('Android', { 'appium:settings': { waitForIdleTimeout: 0 } });
    expect(await find('id', 'start')).toHaveLength(1);
    await on('POST', '/appium/settings', { settings: { waitForIdleTimeout: 3_600_000 } });
    const known = hand.commands.length;
    const waiting = on('POST', '/elements', { using: 'id', value: 'start' });
    await vi.waitFor(() => expect(hand.commands.length).toBeGreaterThan(known), 60_000);
    await on('DELETE', '');
    expect(await waiting).toEqual(expect.any(String));
  });
});
