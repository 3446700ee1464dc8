import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openDevices } from '../../../../dev/devices/devices.ts';
import { pixel } from '../../../../dev/devices/sample-phones.ts';
import type { AppTraits } from '../../../../dev/devices/screen/app-traits.ts';
import { removeFolder } from '../../../../dev/test/remove-folder.ts';
import { startAutomation } from '../../../../dev/test/start-automation.ts';
import type { StartMode } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import { ScenarioExecutor } from './scenario-executor.ts';

const folder = mkdtempSync(join(tmpdir(), 'vostrel-ordinary-apps-'));
const { phones, environment } = openDevices(folder, [pixel]);
const phone = phones.inHand(pixel.serial);
let automation: Awaited<ReturnType<typeof startAutomation>>;
beforeAll(async () => {
  automation = await startAutomation(environment.ANDROID_SDK_ROOT);
});
afterAll(async () => {
  await automation.stop();
  removeFolder(folder);
});

/** Runs steps on the sample app as it comes up after a clean start, and tells what came of each. */
async function run(
  traits: Partial<AppTraits>,
  steps: object[],
  platform: MobilePlatform = 'android',
  startMode: StartMode = 'CLEAN_START',
) {
  phone.describeAs(traits);
  const driver = new WebDriverClient({ serverUrl: automation.origin, platform, deviceId: pixel.serial });
  const { events, errorMessage } = await new ScenarioExecutor(driver).execute({
    protocolVersion: 1,
    runId: 'run_1',
    attemptId: 'a1',
    platform,
    appId: 'example.dalmuri.app',
    startMode,
    steps: steps.map((step, index) => ({ id: `s${index}`, ...step })),
  });
  return errorMessage ?? events.map(({ verdict, errorMessage }) => errorMessage ?? verdict);
}

const byId = (selectorValue: string) => ({ selectorStrategy: 'resourceId', selectorValue });
const byName = (selectorValue: string) => ({ selectorStrategy: 'accessibilityId', selectorValue });
const byPath = (selectorValue: string) => ({ selectorStrategy: 'xpath', selectorValue });

test.each(['views', 'compose', 'react-native', 'flutter'] as const)(
  'a test finds, reads and fills in what an app made with %s has',
  async (madeWith) => {
    const steps = [
      { action: 'assertText', ...byId('sign_in'), value: 'I already have an account' },
      { action: 'tap', ...byId('example.dalmuri.app:id/sign_in') },
      { action: 'input', ...byId('email'), value: 'Alice' },
      { action: 'input', ...byId('email'), value: 'Robert' },
      { action: 'assertText', ...byId('email'), value: 'Robert' },
      { action: 'input', ...byId('password'), value: 'Moon' },
      { action: 'input', ...byId('password'), value: 'Ferry' },
      { action: 'input', ...byId('email'), value: '' },
      { action: 'assertText', ...byId('email'), value: '' },
      { action: 'assertText', ...byId('submit'), value: 'Sign', timeoutMs: 1500 },
    ];
    expect(await run({ madeWith, hasTestIds: true }, steps)).toEqual([
      ...Array(9).fill('PASSED'),
      '기대 텍스트 불일치: 기대값="Sign", 실제값="Sign in"',
    ]);
    // The app goes on, as it may not have saved yet.
    expect(phone.state).toMatchObject({ isOpen: true, typed: { email: '', password: 'Ferry' } });
  },
);

test('a text counts as typed also if it says the same as the hint of its field', async () => {
  const steps = [
    { action: 'tap', ...byId('look_around') },
    { action: 'tap', ...byId('tab_trips') },
    { action: 'assertText', ...byId('login_email'), value: '' },
    { action: 'input', ...byId('login_email'), value: '이메일' },
    { action: 'assertText', ...byId('login_email'), value: '이메일' },
    { action: 'input', ...byId('login_email'), value: '' },
  ];
  expect(await run({ madeWith: 'views' }, steps)).toEqual(Array(6).fill('PASSED'));
  expect(phone.state?.typed).toMatchObject({ login_email: '' });
});

test('a test goes on in an app that was left running behind another one', async () => {
  const steps = [{ action: 'tap', ...byId('open_weather') }];
  phone.touch({ isOpen: false, trail: [{ screen: 'tonight' }] });
  expect(await run({}, steps, 'android', 'CURRENT_STATE')).toEqual(['PASSED']);
});

test('on an iPhone a test answers the question of the system and taps a button by its title', async () => {
  const steps = [
    { action: 'tap', ...byName('Photos'), timeoutMs: 1500 },
    { action: 'assertVisible', ...byName('Don’t Allow') },
    { action: 'tap', ...byName('Allow') },
    { action: 'tap', ...byName('한국어로 둘러보기') },
    { action: 'assertText', ...byName('오늘 밤'), value: '오늘 밤' },
    { action: 'tap', ...byName('내 여행') },
    { action: 'input', ...byPath('//XCUIElementTypeTextField'), value: 'Alice' },
    { action: 'input', ...byPath('//XCUIElementTypeTextField'), value: 'Robert' },
    { action: 'assertText', ...byPath('//XCUIElementTypeTextField'), value: 'Robert' },
    { action: 'assertText', ...byPath('//XCUIElementTypeSecureTextField'), value: '' },
  ];
  const traits = { madeWith: 'uikit', asksAtStart: true } as const;
  expect(await run(traits, steps.slice(0, 1), 'ios')).toEqual(['탭 대상 요소를 찾을 수 없습니다: Photos']);
  expect(await run(traits, steps.slice(1), 'ios')).toEqual(Array(9).fill('PASSED'));
  expect(phone.state?.isOpen).toBe(true);
});
