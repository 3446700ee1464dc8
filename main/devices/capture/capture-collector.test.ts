import { expect, test, vi } from 'vitest';
import { refuse, startScriptedServer } from '../webdriver/scripted-server.fixture.ts';
import { CaptureCollector } from './capture-collector.ts';
import type { CaptureSessionOptions } from './screen-reader.ts';

const element = (attributes: string) => `<node class="Button" bounds="[0,0][9,9]" ${attributes}/>`;
const screen = (...elements: string[]) => `<hierarchy>${elements.join('')}</hierarchy>`;
const buy = element('resource-id="shop:id/buy" content-desc="Buy" clickable="true" enabled="true"');

async function openScreen(source: string, options: Partial<CaptureSessionOptions> = {}) {
  vi.spyOn(console, 'warn').mockReturnValue();
  const server = await startScriptedServer();
  server.answers['GET /source'] = () => source;
  const driver = server.client();
  await driver.startSession('shop');
  const assertLease = vi.fn(async () => {});
  const collector = new CaptureCollector({
    driver,
    deviceId: 'phone-1',
    platform: 'android',
    assertLease,
    ...options,
  });
  return { ...server, driver, collector, assertLease, show: (next: string) => (source = next) };
}

const coded = (code: string) => expect.objectContaining({ code });

test('captures picture and elements of one screen, one at a time', async () => {
  const { collector, driver } = await openScreen(screen(buy));
  await expect(collector.capture('phone-2')).rejects.toEqual(coded('SESSION_REQUIRED'));
  const first = collector.capture('phone-1');
  await expect(collector.capture('phone-1')).rejects.toEqual(coded('BUSY'));
  const capture = await first;
  expect(capture).toMatchObject({ width: 400, height: 800, screenshotWidth: 1, orientation: 'PORTRAIT' });
  expect(capture.elements).toHaveLength(1);
  capture.elements.length = 0;
  await expect(collector.validateTarget(capture.captureId, 'element_0', 'resourceId')).resolves.toMatchObject(
    {
      value: 'shop:id/buy',
      deviceId: 'phone-1',
    },
  );

  const session = { driver, deviceId: 'phone-1', platform: 'android', assertLease: async () => {} } as const;
  expect(() => new CaptureCollector({ ...session, timeoutMs: 20_000 })).toThrow('SESSION_REQUIRED');
  expect(() => new CaptureCollector({ ...session, platform: 'ios' })).toThrow('SESSION_REQUIRED');
});

test('a screen that changes while it is captured leaves no capture', async () => {
  const { collector, answers, show } = await openScreen(screen(buy));
  const old = await collector.capture('phone-1');
  const takePicture = answers['GET /screenshot'];
  answers['GET /screenshot'] = (...call) => {
    show(screen(buy, buy));
    return takePicture?.(...call);
  };
  await expect(collector.capture('phone-1')).rejects.toEqual(coded('FRAME_CHANGED'));
  await expect(collector.assertCaptureCurrent(old.captureId)).rejects.toEqual(coded('STALE_CAPTURE'));

  answers['GET /screenshot'] = () => {
    collector.invalidate();
    return takePicture?.({ route: '', body: undefined }, undefined as never);
  };
  await expect(collector.capture('phone-1')).rejects.toEqual(coded('STALE_CAPTURE'));
  answers['GET /screenshot'] = refuse(500, 'unknown error', 'secret words');
  await expect(collector.capture('phone-1')).rejects.toEqual(coded('CAPTURE_FAILED'));
  expect(console.warn).toHaveBeenLastCalledWith(
    '[Vostrel capture]',
    'screenshot',
    'Appium command failed (HTTP 500)',
  );
});

test('a capture is good for 30 seconds, whatever the clock says', async () => {
  const { collector } = await openScreen(screen(buy));
  const { captureId } = await collector.capture('phone-1');
  await collector.assertCaptureCurrent(captureId);
  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValueOnce(now + 30_001);
  await expect(collector.assertCaptureCurrent(captureId)).rejects.toEqual(coded('STALE_CAPTURE'));
});

test('a capture serves one action, even one that fails', async () => {
  const { collector, driver, show } = await openScreen(screen(buy));
  const { captureId } = await collector.capture('phone-1');
  const tap = (signal: AbortSignal) => driver.tapElement('e1', { signal });
  const twice = collector.consumeCurrentCapture(captureId, async ({ act }) => {
    await act(tap);
    await act(tap);
  });
  await expect(twice).rejects.toEqual(coded('STALE_CAPTURE'));
  await expect(collector.consumeCurrentCapture(captureId, async () => {})).rejects.toEqual(
    coded('STALE_CAPTURE'),
  );

  const next = await collector.capture('phone-1');
  const onChanged = collector.consumeCurrentCapture(next.captureId, async ({ act }) => {
    show(screen());
    await act(tap);
  });
  await expect(onChanged).rejects.toEqual(coded('STALE_CAPTURE'));
});

test('a changed screen is good only for whom the change does not matter, and in the same window', async () => {
  const { collector, answers, show } = await openScreen(screen(buy));
  const { captureId } = await collector.capture('phone-1');
  show(screen(buy, buy));
  const allowsChange = vi.fn(() => true);
  await collector.assertCaptureCurrent(captureId, allowsChange);
  expect(allowsChange).toHaveBeenCalledWith([expect.anything()], [expect.anything(), expect.anything()]);
  answers['GET /window/rect'] = () => ({ x: 0, y: 0, width: 400, height: 500 });
  await expect(collector.assertCaptureCurrent(captureId, allowsChange)).rejects.toEqual(
    coded('STALE_CAPTURE'),
  );

  const next = await collector.capture('phone-1');
  show(screen(buy));
  await expect(collector.assertCaptureCurrent(next.captureId)).rejects.toEqual(coded('STALE_CAPTURE'));
});

test('lists the elements that scenarios can name, as the device confirms them', async () => {
  const { collector, answers, assertLease } = await openScreen(
    screen(
      buy,
      element('resource-id="android:id/title"'),
      element('content-desc="Twice"'),
      element('content-desc="Twice"'),
      element('content-desc="Hidden copy"'),
      element('resource-id="other:id/x" content-desc="Help"'),
      element('text="Orders"'),
      element('resource-id="tab-home"'),
      element('resource-id="tab-news" content-desc="News"'),
    ),
  );
  const one = [{ ELEMENT: 'e1' }];
  answers['POST /elements'] = ({ body }) =>
    (body as { value: string }).value === 'Hidden copy' ? [...one, ...one] : one;
  const { captureId } = await collector.capture('phone-1');
  expect(await collector.scenarioTargets(captureId, 'shop')).toEqual([
    {
      id: `${captureId}:element_0`,
      screenId: captureId,
      selectorStrategy: 'resourceId',
      selectorValue: 'shop:id/buy',
      label: 'Buy',
      role: 'Button',
      allowedActions: ['tap', 'waitFor', 'assertVisible', 'assertText'],
      matchCount: 1,
    },
    expect.objectContaining({ selectorStrategy: 'accessibilityId', selectorValue: 'Help' }),
    expect.objectContaining({ selectorStrategy: 'resourceId', selectorValue: 'tab-home' }),
    expect.objectContaining({ selectorStrategy: 'accessibilityId', selectorValue: 'News' }),
  ]);

  const pick = (id: string, strategy: 'resourceId' | 'accessibilityId' | 'xpath') =>
    collector.validateTarget(captureId, id, strategy);
  await expect(pick('element_2', 'accessibilityId')).rejects.toEqual(coded('AMBIGUOUS_TARGET'));
  await expect(pick('element_4', 'accessibilityId')).rejects.toEqual(coded('AMBIGUOUS_TARGET'));
  await expect(pick('element_2', 'xpath')).rejects.toEqual(coded('AMBIGUOUS_TARGET'));
  await expect(pick('element_6', 'xpath')).resolves.toMatchObject({ value: `//*[@text='Orders']` });
  await expect(pick('element_9', 'resourceId')).rejects.toEqual(coded('TARGET_NOT_FOUND'));

  answers['POST /elements'] = () => [];
  await expect(collector.scenarioTargets(captureId, 'shop')).rejects.toEqual(coded('TARGET_NOT_FOUND'));
  assertLease.mockRejectedValue(new Error('lost'));
  await expect(collector.scenarioTargets(captureId, 'shop')).rejects.toEqual(coded('CAPTURE_FAILED'));
});

test('an owner who gives the device up ends a capture in the middle of its lease check', async () => {
  const owner = new AbortController();
  const assertLease = () => {
    owner.abort();
    return new Promise<void>(() => {});
  };
  const { collector } = await openScreen(screen(buy), { signal: owner.signal, assertLease });
  await expect(collector.capture('phone-1')).rejects.toEqual(coded('SESSION_REQUIRED'));
});
