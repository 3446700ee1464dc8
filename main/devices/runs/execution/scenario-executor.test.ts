import { expect, onTestFinished, test, vi } from 'vitest';
import { fingerprintAppBuild } from '../../../../shared/contracts/devices/app-build-fingerprint.ts';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { MASK } from '../../../../shared/contracts/secret-masking.ts';
import type { AppiumSessionOptions } from '../../webdriver/appium-session.ts';
import { refuse, startScriptedServer } from '../../webdriver/scripted-server.fixture.ts';
import { type ExecutionOptions, ScenarioExecutor } from './scenario-executor.ts';

const element = (id: string) => ({ 'element-6066-11e4-a52e-4f735466cecf': id });
const none = () => [];
const two = () => [element('e1'), element('e1')];
const hidden = { 'GET /element/e1/displayed': () => false };

type Server = Awaited<ReturnType<typeof startScriptedServer>>;

/** The screen has one element, "Buy". */
async function setUp(
  answers: Partial<Server['answers']> = {},
  platform: MobilePlatform = 'android',
  driver: Partial<AppiumSessionOptions> = {},
) {
  const server = await startScriptedServer(platform);
  Object.assign(server.answers, answers);
  const events: StepEvent[] = [];
  const run = (steps: object[], options: ExecutionOptions = {}, more: object = {}) =>
    new ScenarioExecutor(server.client(driver)).execute(
      {
        protocolVersion: 1,
        runId: 'run_1',
        attemptId: 'a1',
        platform,
        appId: 'com.example.shop',
        // What isn't met is waited for as long as a step may take.
        steps: steps.map((step, index) => ({
          id: `s${index}`,
          selectorValue: 'buy',
          timeoutMs: 2000,
          ...step,
        })),
        ...more,
      },
      { onEvent: async (event) => events.push(event), ...options },
    );
  return { ...server, events, run };
}

const tap = { action: 'tap' };
const look = { action: 'assertVisible' };
const blocked = { status: 'ERROR', overallVerdict: 'BLOCKED' };
const free = { sessionCleanupConfirmed: true };

test('carries out every step in its order, waits for each event, and ends the session last', async () => {
  const { routes, run, calls } = await setUp();
  const order: string[] = [];
  const result = await run(
    [
      { action: 'assertText', value: 'Buy', phase: 'PRECONDITION' },
      { action: 'activateApp', value: 'com.example.shop' },
      { action: 'input', value: 'two', selectorValue: '', target: 'buy' },
      tap,
      { action: 'scroll', selectorValue: undefined },
    ],
    {
      async onEvent({ eventId, sequence, verdict }) {
        order.push(`${eventId} ${sequence} ${verdict}, ${routes().length} commands`);
        await new Promise(setImmediate);
      },
      beforeSessionCleanup: async () => order.push(`then ${routes().length}`),
    },
  );
  expect(result).toMatchObject({ status: 'COMPLETED', overallVerdict: 'PASSED', passedSteps: 5, ...free });
  expect(order).toEqual([
    'evt_a1_s0 0 PASSED, 5 commands',
    'evt_a1_s1 1 PASSED, 6 commands',
    'evt_a1_s2 2 PASSED, 11 commands',
    'evt_a1_s3 3 PASSED, 15 commands',
    'evt_a1_s4 4 PASSED, 21 commands',
    'then 21',
  ]);
  expect(calls.find(({ route }) => route === 'POST /element/e1/value')?.body).toEqual({ text: 'two' });
  expect(routes().at(-1)).toBe('DELETE ');
});

test.each([
  ['CLEAN_START', { 'appium:noReset': false }],
  ['PREPARED_STATE', { 'appium:noReset': true, 'appium:forceAppLaunch': true }],
  ['CURRENT_STATE', { 'appium:noReset': true }],
])('%s never removes the app', async (startMode, capabilities) => {
  const { calls, run } = await setUp();
  await run([tap], {}, { startMode });
  expect(calls[0]?.body).toMatchObject({
    capabilities: { alwaysMatch: { ...capabilities, 'appium:fullReset': false } },
  });
});

test('a text with blanks that no keyboard has is the expected one', async () => {
  const { run } = await setUp({ 'GET /element/e1/text': () => '1.234,50\u00a0€' });
  const result = await run([{ action: 'assertText', value: '1.234,50 €' }]);
  expect(result.overallVerdict).toBe('PASSED');
});

test.each<[string, object, Partial<Server['answers']>, string, string?]>([
  ['a tap on nothing', tap, { 'POST /elements': none }, 'FAILED', 'ELEMENT_NOT_FOUND'],
  ['a tap on one of two', tap, { 'POST /elements': two }, 'BLOCKED', 'MULTIPLE_ELEMENTS_MATCHED'],
  [
    'typing into one of two',
    { action: 'input' },
    { 'POST /elements': two },
    'BLOCKED',
    'MULTIPLE_ELEMENTS_MATCHED',
  ],
  [
    'typing into a field that takes nothing',
    { action: 'input', value: 'x', timeoutMs: 300 },
    { 'GET /element/e1/attribute/class': () => 'EditText', 'POST /element/e1/elements': none },
    'ERROR',
    'COMMAND_TIMEOUT',
  ],
  ['a look at one of two', look, { 'POST /elements': two }, 'BLOCKED', 'MULTIPLE_ELEMENTS_MATCHED'],
  ['a look at what is hidden', look, hidden, 'FAILED', 'ASSERTION_FAILED'],
  ['another text', { action: 'assertText', value: 'buy' }, {}, 'FAILED', 'ASSERTION_FAILED'],
  ['a way that scrolling has not', { action: 'scroll', value: '' }, {}, 'BLOCKED', 'PRECONDITION_FAILED'],
  ['a wait in vain', { action: 'waitFor', timeoutMs: 150 }, hidden, 'ERROR', 'COMMAND_TIMEOUT'],
  [
    'a wait for two',
    { action: 'waitFor' },
    { 'POST /elements': two },
    'BLOCKED',
    'MULTIPLE_ELEMENTS_MATCHED',
  ],
  [
    'a command without an answer',
    { ...tap, timeoutMs: 50 },
    { 'POST /elements': () => new Promise(none) },
    'ERROR',
    'COMMAND_TIMEOUT',
  ],
  [
    'a refused command',
    tap,
    { 'POST /element/e1/click': refuse(500, 'unknown error') },
    'ERROR',
    'UNKNOWN_ERROR',
  ],
  ['a selector by text', { ...tap, selectorStrategy: 'text' }, {}, 'ERROR', 'UNKNOWN_ERROR'],
])('%s ends the run', async (_, step, answers, verdict, errorCode) => {
  const { run, events } = await setUp(answers);
  const result = await run([step, tap]);
  expect(events).toMatchObject([
    { verdict, errorCode },
    { verdict: 'BLOCKED', durationMs: 0 },
  ]);
  expect(events[1]).not.toHaveProperty('errorCode');
  expect(result).toMatchObject(
    verdict === 'FAILED' ? { status: 'COMPLETED', overallVerdict: 'FAILED', blockedSteps: 1 } : blocked,
  );
  expect(result).toMatchObject(free);
  // As the last step it has no blocked one behind it.
  expect((await run([step])).overallVerdict).toBe(result.overallVerdict);
});

test('waits while the screen still moves', async () => {
  const { run, answers } = await setUp();
  const texts = [refuse(404, 'stale element reference')];
  answers['GET /element/e1/text'] = (call, response) => texts.pop()?.(call, response) ?? 'Buy';
  const shown = [false, false];
  answers['GET /element/e1/displayed'] = () => shown.pop() ?? true;
  expect(await run([{ action: 'waitFor' }])).toMatchObject({ overallVerdict: 'PASSED' });
  for (const action of ['waitFor', 'assertVisible', 'assertText']) {
    const lists = [two(), two()];
    answers['POST /elements'] = () => lists.pop() ?? [element('e1')];
    expect(await run([{ action, value: 'Buy' }])).toMatchObject({ overallVerdict: 'PASSED' });
  }
});

test('types a code once, although the app takes it from the field with its last digit', async () => {
  const { run, answers, calls } = await setUp({ 'GET /element/e1/attribute/class': () => 'EditText' });
  answers['GET /element/e1/text'] = () => '';
  answers['POST /element/e1/elements'] = () => [element('e1')];
  expect(await run([{ action: 'input', value: '4711' }])).toMatchObject({ overallVerdict: 'PASSED' });
  const typed = calls.filter(({ route }) => route === 'POST /element/e1/value');
  expect(typed).toMatchObject([{ body: { text: '4711' } }]);
});

test('an unmet precondition blocks the run, as it tells nothing of the app', async () => {
  const { run, events } = await setUp({ 'POST /elements': none });
  const result = await run([{ ...look, phase: 'PRECONDITION' }, tap]);
  expect(result).toMatchObject({ ...blocked, blockedSteps: 2, ...free });
  const told = events.map(({ errorCode, errorMessage }) => [errorCode, errorMessage]);
  expect(told).toEqual([
    ['PRECONDITION_FAILED', '시작 조건이 충족되지 않았습니다. 요소가 화면에 표시되지 않습니다: buy'],
    ['PRECONDITION_FAILED', '시작 조건이 충족되지 않아 실행되지 않았습니다.'],
  ]);
});

test('nothing that was typed is told, in whatever form the device gives it back', async () => {
  const secret = 'hunter "2" é';
  const forms = [secret, JSON.stringify(secret), encodeURIComponent(secret), btoa('hunter "2" Ã©'), 'plain'];
  const { run, answers, calls } = await setUp();
  answers['GET /element/e1/text'] = () => forms.join(' ');
  const steps = [
    { action: 'input', valueRef: 'password' },
    { action: 'input', value: 'plain' },
    { action: 'assertText', value: 'x' },
  ];
  const resolveSecret = async () => secret;
  const result = await run(steps, { resolveSecret });
  expect(calls.find(({ route }) => route === 'POST /element/e1/value')?.body).toEqual({ text: secret });
  expect(result.events[2]?.actual).toBe([MASK, `"${MASK}"`, MASK, MASK, MASK].join(' '));
  expect(JSON.stringify(result)).not.toMatch(/hunter|plain/);

  const onEvent = () => Promise.reject(new Error(`Not stored: ${secret}`));
  await expect(run(steps, { resolveSecret, onEvent })).rejects.toThrow(/^MOBILE_EXECUTION_FAILED$/);
  await expect(run([tap], { onEvent: () => Promise.reject(new Error('disk full')) })).rejects.toThrow(
    'disk full',
  );
});

test.each([
  ['missing', 'password', async () => undefined],
  ['unavailable', 'password', async () => 'x'.repeat(4097)],
  ['unavailable', 'password', () => Promise.reject(new Error('locked'))],
  ['unavailable', 'pass word', async () => 'x'],
])('a secret that is %s keeps the device untouched', async (problem, valueRef, resolveSecret) => {
  const { run, calls, events } = await setUp();
  const steps = [
    { action: 'input', value: 'e' },
    { action: 'input', valueRef },
  ];
  const result = await run(steps, { resolveSecret });
  const errorMessage = `desktopSecrets.${problem}`;
  expect(result).toMatchObject({ ...blocked, errorMessage, blockedSteps: 2, ...free });
  expect(events).toMatchObject([
    { sequence: 0, errorMessage },
    { sequence: 1, errorMessage },
  ]);
  expect(calls).toEqual([]);
});

test('runs on the very build that the scenario was written for, and on no other', async () => {
  const { run, calls } = await setUp();
  const build = (sha256: string) => {
    const identity = {
      schemaVersion: 1 as const,
      platform: 'ANDROID' as const,
      packageName: 'com.example.shop',
      apks: [{ name: 'base.apk', sha256: sha256.repeat(64) }],
    };
    return { ...identity, fingerprint: fingerprintAppBuild(identity) };
  };
  const guard = { protocolVersion: 2, startMode: 'CURRENT_STATE', expectedAppBuild: build('a') };
  const other = await run([tap], { readAndroidBuild: async () => build('b') }, guard);
  expect(other).toMatchObject({
    ...blocked,
    errorMessage: '세션 시작 실패 (전제 불충족): APP_BUILD_MISMATCH',
    blockedSteps: 1,
    events: [],
    ...free,
  });
  expect((await run([tap], {}, guard)).errorMessage).toContain('APP_BUILD_UNAVAILABLE');
  expect(calls).toEqual([]);
  const same = await run([tap], { readAndroidBuild: async () => build('a') }, guard);
  expect(same.overallVerdict).toBe('PASSED');
});

test('a stop ends the step that runs, begins no other and frees the device', async () => {
  const stop = new AbortController();
  const { run, routes, events } = await setUp({
    'POST /elements': () => {
      stop.abort(new Error('stopped'));
      return new Promise(none);
    },
  });
  const beforeSessionCleanup = vi.fn();
  const result = await run([tap, tap], { signal: stop.signal, beforeSessionCleanup });
  expect(result).toMatchObject({ status: 'CANCELLED', overallVerdict: 'NOT_EVALUATED', ...free });
  expect(events).toMatchObject([{ verdict: 'ERROR', errorCode: 'EXECUTION_CANCELLED' }]);
  expect(beforeSessionCleanup).not.toHaveBeenCalled();
  expect(routes().at(-1)).toBe('DELETE ');
});

test('a device that may be taken blocks the run, unless it is proven free', async () => {
  const { run, answers } = await setUp({ 'DELETE ': refuse(500, 'unknown error') });
  const reason = '세션 정리 실패: Appium command failed (HTTP 500)';
  const doubtful = { ...blocked, sessionCleanupConfirmed: false };
  expect(await run([tap])).toMatchObject({ ...doubtful, errorMessage: reason, passedSteps: 1 });
  expect(await run([tap], { proveSessionGone: () => Promise.reject(new Error()) })).toMatchObject(doubtful);
  expect(await run([tap], { proveSessionGone: async () => {} })).toMatchObject({
    overallVerdict: 'PASSED',
    ...free,
  });

  answers['POST /session'] = refuse(500, 'session not created');
  expect((await run([tap])).errorMessage).toMatch(/^세션 시작 실패 .* \(HTTP 500\); 세션 정리 실패: /);
  const proven = await run([tap], { proveSessionGone: async () => {} });
  expect(proven).toMatchObject({ ...blocked, errorMessage: expect.not.stringContaining('; '), ...free });
});

test('tells why iOS began no session by its code alone', async () => {
  const { run, answers } = await setUp({}, 'ios');
  const isToldAs = (code: string) => ({
    ...blocked,
    sessionStartFailureCode: code,
    errorMessage: `IOS_SESSION_START_FAILURE:${code}`,
  });
  answers['POST /session'] = refuse(500, 'session not created', 'Device is not trusted');
  expect(await run([tap])).toMatchObject(isToldAs('IOS_DEVICE_NOT_TRUSTED'));

  answers['POST /session'] = () => new Promise(none);
  expect(await run([tap], { sessionStartTimeoutMs: 1 })).toMatchObject(isToldAs('IOS_SESSION_START_TIMEOUT'));

  const stop = new AbortController();
  answers['POST /session'] = () => {
    stop.abort(new Error('stopped'));
    return new Promise(none);
  };
  const stopped = await run([tap], { signal: stop.signal, proveSessionGone: async () => {} });
  expect(stopped).toMatchObject({ status: 'CANCELLED', errorMessage: 'EXECUTION_CANCELLED', ...free });
  expect(stopped).not.toHaveProperty('sessionStartFailureCode');
});

test('an iPhone without the app, or with data that it would keep, is told as such', async () => {
  const signing = { teamId: 'ABCDE12345', wdaBundleId: 'com.example.wda' };
  const resolveIosTarget = async () => ({ isRealDevice: true, signing });
  const { run, answers, routes } = await setUp({}, 'ios', { resolveIosTarget });
  const reason = (code: string) => `세션 시작 실패 (전제 불충족): ${code}`;
  const kept = await run([tap], {}, { startMode: 'CLEAN_START' });
  expect(kept).toMatchObject({ ...blocked, errorMessage: reason('APP_DATA_NOT_CLEARABLE'), ...free });
  expect(routes()).toEqual([]);

  const told = "Original error: App with bundle identifier 'com.example.shop' unknown";
  answers['POST /session'] = refuse(500, 'session not created', told);
  const missing = await run([tap], { proveSessionGone: async () => {} });
  expect(missing).toMatchObject({ ...blocked, errorMessage: reason('APP_NOT_INSTALLED'), ...free });
  expect(missing).not.toHaveProperty('sessionStartFailureCode');
});

test('a clock that is set back during a run changes nothing of how long it took', async () => {
  const { run } = await setUp();
  const { startedAt, completedAt, totalDurationMs } = await run([tap], {
    onEvent: async () => {
      const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000);
      onTestFinished(() => clock.mockRestore());
    },
  });
  expect(totalDurationMs).toBeGreaterThanOrEqual(0);
  expect(completedAt).toBe(startedAt + totalDurationMs);
});
