import { expect, onTestFinished, test, vi } from 'vitest';
import type { IosSigning } from '../../../shared/contracts/devices/ios-signing.ts';
import { setAndroidSessionPreparation } from './android-session-preparation.ts';
import { getKnownSessions } from './known-sessions.ts';
import { refuse, startScriptedServer } from './scripted-server.fixture.ts';
import { resolveSessionStartTimeout } from './session-start-timeout.ts';
import { WebDriverClient } from './webdriver-client.ts';

const app = 'com.example.shop';

function journal() {
  const entries: string[] = [];
  const note = (name: string) => (value?: string) => {
    entries.push(value ? `${name} ${value}` : name);
  };
  const hooks = {
    assertAbsent: note('absent'),
    beforeCreate: note('creating'),
    created: note('created'),
    notCreated: note('not created'),
    beforeDelete: note('deleting'),
    deleted: note('deleted'),
  };
  return { entries, hooks };
}

test.each([
  ['http://127.0.0.1:4723/wd/hub', 'phone', 'INVALID_APPIUM_URL'],
  ['http://127.0.0.1:4723/?', 'phone', 'INVALID_APPIUM_URL'],
  ['http://me@127.0.0.1:4723/', 'phone', 'INVALID_APPIUM_URL'],
  ['file:///', 'phone', 'INVALID_APPIUM_URL'],
  ['http://127.0.0.1:4723', 'AUTO', 'EXPLICIT_DEVICE_ID_REQUIRED'],
  ['http://127.0.0.1:4723', 'my phone', 'EXPLICIT_DEVICE_ID_REQUIRED'],
])('will not drive %s, device "%s"', (url, deviceId, refusal) => {
  expect(() => new WebDriverClient({ serverUrl: url, platform: 'android', deviceId })).toThrow(refusal);
});

test('begins a session on the one device, tells the journal of each step and ends it', async () => {
  const { client, calls, origin } = await startScriptedServer();
  const { entries, hooks } = journal();
  const preparation: string[] = [];
  setAndroidSessionPreparation({
    before: async (deviceId) => {
      preparation.push(`${deviceId}, ${calls.length} calls`);
      return async () => void preparation.push(`then ${calls.length}`);
    },
  });
  const driver = client({ lifecycle: hooks });
  await driver.startSession(app, { 'appium:noReset': true, 'appium:appActivity': '.Main' });

  expect(calls.slice(0, 1)).toEqual([
    {
      route: 'POST /session',
      body: {
        capabilities: {
          alwaysMatch: {
            platformName: 'Android',
            'appium:automationName': 'UiAutomator2',
            'appium:appPackage': app,
            'appium:appWaitPackage': expect.stringContaining(`${app},`),
            'appium:appWaitActivity': '*',
            'appium:settings': { waitForIdleTimeout: 3000 },
            'appium:newCommandTimeout': 60,
            'appium:udid': 'phone-1',
            'appium:noReset': true,
            'appium:appActivity': '.Main',
            'vostrel:owner': 'vostrel-desktop',
          },
        },
      },
    },
  ]);
  expect(preparation).toEqual(['phone-1, 0 calls', 'then 1']);
  expect(getKnownSessions(origin)).toMatchObject([{ sessionId: 's/1', deviceId: 'phone-1' }]);
  await expect(driver.startSession(app)).rejects.toThrow('A previous session still requires cleanup');

  await driver.endSession();
  await driver.endSession();
  expect(getKnownSessions(origin)).toEqual([]);
  expect(entries).toEqual([`creating ${app}`, 'created s/1', 'deleting s/1', 'deleted s/1', 'absent']);
});

test.each([
  [{ 'appium:noReset': true, 'appium:fullReset': true }, 'CONFLICTING_RESET_OPTIONS'],
  [{ 'appium:app': '/tmp/other.apk' }, 'UNSUPPORTED_SESSION_OPTION'],
  [{ 'appium:noReset': 'yes' }, 'UNSUPPORTED_SESSION_OPTION'],
  [{ 'appium:xcodeOrgId': 'ABCDE12345' }, 'UNSUPPORTED_SESSION_OPTION'],
  [{ 'appium:appActivity': 'Main;reboot' }, 'INVALID_ANDROID_ACTIVITY'],
])('refuses the options %j before it asks for a session', async (options, refusal) => {
  const { client, calls } = await startScriptedServer();
  await expect(client().startSession(app, options)).rejects.toThrow(refusal);
  expect(calls).toEqual([]);
});

test('an Android app that runs behind another one comes to the front once, also if no app is there for a moment', async () => {
  const { client, answers, routes } = await startScriptedServer();
  const fronts = [null, 'com.example.home', null, app];
  answers['POST /execute/sync'] = () => fronts.shift();
  await client().startSession(app, { 'appium:noReset': true });
  expect(fronts).toEqual([]);
  expect(routes().filter((route) => route.endsWith('activate_app'))).toHaveLength(1);
});

test('no app is opened whose name holds a command for the shell of the device', async () => {
  const { client, calls } = await startScriptedServer();
  const driver = client();
  const hostile = `${app};reboot`;
  await expect(driver.startSession(hostile)).rejects.toThrow('INVALID_APP_ID');
  await driver.startSession(app);
  await expect(driver.activateApp(hostile)).rejects.toThrow('INVALID_APP_ID');
  expect(calls).toHaveLength(1);
});

test('a session on another device can only be ended, and the journal knows of it', async () => {
  const { client, answers, origin } = await startScriptedServer();
  const { entries, hooks } = journal();
  answers['POST /session'] = () => ({ sessionId: 's/1', capabilities: { 'appium:udid': 'phone-2' } });
  const driver = client({ lifecycle: hooks });
  await expect(driver.startSession(app)).rejects.toThrow('APPIUM_DEVICE_MISMATCH');
  await expect(driver.back()).rejects.toThrow('APPIUM_SESSION_NOT_VERIFIED');
  expect(getKnownSessions(origin)).toEqual([]);
  await driver.endSession();
  expect(entries).toContain('created s/1');
  expect(entries).toContain('deleted s/1');
});

test('a session that may have begun unseen keeps the device from being used', async () => {
  const { client, answers } = await startScriptedServer();
  answers['POST /session'] = (_, response) => response.destroy();
  const driver = client();
  await expect(driver.startSession(app)).rejects.toThrow();
  await expect(driver.startSession(app)).rejects.toThrow('A previous session still requires cleanup');
  await expect(driver.endSession()).rejects.toThrow('device must remain quarantined');
});

test('a session that the server has lost after failing to end it counts as ended', async () => {
  const { client, answers } = await startScriptedServer();
  const driver = client();
  await driver.startSession(app);
  answers['DELETE '] = refuse(500, 'unknown error');
  await expect(driver.endSession()).rejects.toThrow('Appium command failed (HTTP 500)');
  await expect(driver.getOrientation()).rejects.toThrow('APPIUM_SESSION_NOT_VERIFIED');
  answers['DELETE '] = refuse(404, 'invalid session id');
  await driver.endSession();
  await driver.startSession(app);
});

const signing = { teamId: 'ABCDE12345', wdaBundleId: 'com.example.wda' };
const failedBuild = (reason: string) =>
  `An unknown server-side error occurred while processing the command. Original error: Unable to start WebDriverAgent session because of xcodebuild failure: ${reason}. Make sure you follow the tutorial at https://github.com/appium/appium-xcuitest-driver/blob/master/docs/real-device-config.md`;

test.each<[message: string, code: string, isRealDevice?: boolean]>([
  ['Developer Mode is disabled on phone-1', 'IOS_DEVELOPER_MODE_DISABLED'],
  ['Device is not paired. Code signing failed', 'IOS_DEVICE_NOT_TRUSTED'],
  ['Provisioning profile "x" doesn\'t include the device', 'IOS_WDA_SIGNING_FAILED'],
  ['No provisioning profiles for com.example', 'IOS_WDA_SIGNING_FAILED'],
  ['Xcode license was\nnot accepted', 'IOS_SESSION_FAILURE_UNKNOWN'],
  [`Developer mode is off${' '.repeat(8192)}`, 'IOS_SESSION_FAILURE_UNKNOWN'],
  [failedBuild('xcodebuild failed with code 65'), 'IOS_WDA_SIGNING_FAILED'],
  [failedBuild('xcodebuild failed with code 65'), 'IOS_SESSION_FAILURE_UNKNOWN', false],
  [failedBuild('xcodebuild failed with code 70'), 'IOS_SESSION_FAILURE_UNKNOWN'],
  [
    failedBuild('xcodebuild failed with code 65\nxcodebuild error message:\nDeveloper Mode is disabled'),
    'IOS_DEVELOPER_MODE_DISABLED',
  ],
  [
    failedBuild(
      'Error: We were not able to retrieve the /status response from the WebDriverAgent server after 60000ms timeout',
    ),
    'IOS_SESSION_START_TIMEOUT',
  ],
])('tells why an iOS session did not begin: %.120s', async (message, code, isRealDevice = true) => {
  const { client, answers } = await startScriptedServer('ios');
  answers['POST /session'] = refuse(500, 'session not created', message);
  const target = isRealDevice ? { isRealDevice, signing } : { isRealDevice };
  const start = client({ resolveIosTarget: async () => target }).startSession(app);
  await expect(start).rejects.toMatchObject({ code });
});

test('tells a slow start on iOS, an endless reply and a stop by the caller apart', async () => {
  const { client, answers } = await startScriptedServer('ios');
  const asked = Promise.withResolvers<void>();
  answers['POST /session'] = () => new Promise(() => {});
  await expect(client().startSession(app, {}, { sessionStartTimeoutMs: 1 })).rejects.toMatchObject({
    code: 'IOS_SESSION_START_TIMEOUT',
  });
  answers['POST /session'] = () => ({
    error: '',
    message: 'Developer mode is off',
    log: 'x'.repeat(1_048_576),
  });
  await expect(client().startSession(app)).rejects.toMatchObject({ code: 'IOS_SESSION_FAILURE_UNKNOWN' });

  answers['POST /session'] = () => {
    asked.resolve();
    return new Promise(() => {});
  };
  const stop = new AbortController();
  const start = client().startSession(app, {}, { signal: stop.signal });
  void asked.promise.then(() => stop.abort(new Error('stopped')));
  await expect(start).rejects.toThrow('stopped');

  expect(resolveSessionStartTimeout()).toBe(10_000);
  expect(resolveSessionStartTimeout(300_000, 'ios')).toBe(300_000);
  for (const value of [300_000, 0, 1.5]) {
    expect(() => resolveSessionStartTimeout(value)).toThrow('INVALID_SESSION_START_TIMEOUT');
  }
});

test('signs the helper app for a real iOS device only', async () => {
  const { client, calls } = await startScriptedServer('ios');
  const start = (target: { isRealDevice: boolean; signing?: IosSigning }) =>
    client({ resolveIosTarget: async () => target }).startSession(app);
  await expect(start({ isRealDevice: true })).rejects.toMatchObject({ code: 'IOS_SIGNING_NOT_CONFIGURED' });
  await expect(start({ isRealDevice: false, signing })).rejects.toThrow('UNSUPPORTED_SESSION_OPTION');
  await start({ isRealDevice: true, signing });
  expect(calls).toMatchObject([
    {
      body: {
        capabilities: {
          alwaysMatch: {
            'appium:bundleId': app,
            'appium:xcodeOrgId': 'ABCDE12345',
            'appium:xcodeSigningId': 'Apple Development',
            'appium:updatedWDABundleId': 'com.example.wda',
            'appium:allowProvisioningDeviceRegistration': true,
          },
        },
      },
    },
  ]);
});

test('finds elements with their text, and never picks one of several', async () => {
  const { client, answers, calls } = await startScriptedServer();
  const driver = client();
  await driver.startSession(app);
  expect(await driver.findElement('accessibilityId', 'Buy')).toEqual({
    id: 'e1',
    text: 'Buy',
    visible: true,
  });
  expect(calls[1]?.body).toEqual({ using: 'accessibility id', value: 'Buy' });
  answers['POST /elements'] = () => [{ ELEMENT: 'e1' }, { ELEMENT: 'e1' }];
  await expect(driver.findElement('xpath', '//*')).rejects.toThrow('MULTIPLE_ELEMENTS_MATCHED');
  await expect(driver.findElements('text', 'Buy')).rejects.toThrow('Unsupported selector strategy: text');
  const sent = calls.length;
  expect(await driver.findElements('xpath', '')).toEqual([]);
  expect(calls).toHaveLength(sent);
});

test('once a search finds no rest on the screen, what follows on the element waits for none', async () => {
  const { client, answers, calls } = await startScriptedServer();
  let now = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  const driver = client();
  await driver.startSession(app);
  const search = answers['POST /elements'];
  const tap = async (searchMs: number) => {
    calls.length = 0;
    answers['POST /elements'] = (...call) => {
      now += searchMs;
      return search?.(...call);
    };
    const element = await driver.findElement('accessibilityId', 'Buy');
    await driver.tapElement(element?.id ?? '');
    return calls.map(({ route, body }) => (route === 'POST /appium/settings' ? body : route));
  };
  const rest = (waitForIdleTimeout: number) => ({ settings: { waitForIdleTimeout } });
  const use = ['GET /element/e1/text', 'GET /element/e1/displayed', 'POST /element/e1/click'];
  expect(await tap(600)).toEqual(['POST /elements', ...use]);
  expect(await tap(3100)).toEqual(['POST /elements', rest(0), ...use]);
  expect(await tap(600)).toEqual([rest(3000), 'POST /elements', ...use]);
  expect(await tap(600)).toEqual(['POST /elements', ...use]);
});

test('swipes inside the visible part of an element, with the content moving as asked', async () => {
  const { client, answers, calls } = await startScriptedServer();
  answers['GET /element/list/rect'] = () => ({ x: -10, y: 700.5, width: 210, height: 300 });
  const driver = client();
  await driver.startSession(app);
  await driver.scroll('down', 'list');
  expect(calls.find(({ route }) => route === 'POST /actions')?.body).toMatchObject({
    actions: [
      {
        actions: [
          { type: 'pointerMove', x: 100, y: 775 },
          { type: 'pointerDown' },
          { type: 'pause', duration: 80 },
          { type: 'pointerMove', x: 100, y: 726, duration: 450 },
          { type: 'pointerUp' },
        ],
      },
    ],
  });
  expect(calls.at(-1)?.route).toBe('DELETE /actions');

  answers['GET /element/list/rect'] = () => ({ x: 0, y: 793, width: 400, height: 300 });
  await expect(driver.scroll('down', 'list')).rejects.toThrow('INVALID_SCROLL_RECTANGLE');
});

test('does not swipe over a screen that turns, and distrusts a session whose finger stays down', async () => {
  const { client, answers, routes } = await startScriptedServer();
  const driver = client();
  await driver.startSession(app);
  const turning = vi.fn(() => 'LANDSCAPE').mockReturnValueOnce('PORTRAIT');
  answers['GET /orientation'] = turning;
  await expect(driver.scroll('up')).rejects.toThrow('SCROLL_FRAME_CHANGED');
  expect(routes()).not.toContain('POST /actions');
  answers['DELETE /actions'] = refuse(500, 'unknown error');
  await expect(driver.scroll('up')).rejects.toThrow('SCROLL_INPUT_RELEASE_FAILED');
  await expect(driver.scroll('up')).rejects.toThrow('APPIUM_SESSION_NOT_VERIFIED');
  await driver.endSession();
});

test('the oldest of more than 100 sessions is forgotten', async () => {
  const { client, answers, origin } = await startScriptedServer();
  let count = 0;
  answers['POST /session'] = () => ({ sessionId: `session-${count++}` });
  for (let index = 0; index <= 100; index += 1) await client().startSession(app);
  const known = getKnownSessions(origin);
  expect(known).toHaveLength(100);
  expect(known[0]?.sessionId).toBe('session-1');
  expect(getKnownSessions('http://127.0.0.1:1')).toEqual([]);
});
