import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tinyPng } from '../../devices/webdriver/scripted-server.fixture.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import type { Picture } from '../../host/ports/picture.ts';
import { runLivePreview } from './live-preview.ts';
import { DiscoveryPreviewStore } from './preview-store.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

const picture: Picture = {
  width: 1,
  height: 1,
  resize: () => picture,
  toPng: () => Buffer.from(tinyPng, 'base64'),
  toJpeg: () => Buffer.alloc(0),
};
const user = { serverUrl: 'https://vostrel.test', userId: 'seoyeon' };
const run = { projectId: 'p1', runId: 'run1' };
const observed = (observationRef: string) => ({
  screenshotBase64: tinyPng,
  width: 1,
  height: 1,
  observationRef,
  capturedAt: 1,
});

function open() {
  const store = new DiscoveryPreviewStore(() => picture);
  const { signal } = new AbortController();
  const openSink = () => store.open({ ...user, ...run, executionEpoch: 1 }, signal);
  return { signal, openSink, read: () => store.read(user, run) };
}

/** A picture takes some turns to be made small. */
const settle = async () => {
  for (let turn = 0; turn < 10; turn += 1) await nextTurn();
};
const pass = async (ms: number) => {
  await settle();
  await vi.advanceTimersByTimeAsync(ms);
  await settle();
};

test('live pictures leave the device to a run that works on it, but not for ever', async () => {
  const { signal, openSink, read } = open();
  const sink = openSink();
  const app = { inFront: 'example.app' };
  const takeScreenshot = vi.fn(async () => tinyPng);
  const driver = {
    getDeviceBinding: () => ({ platform: 'android' }),
    getCurrentAppPackage: async () => app.inFront,
    takeScreenshot,
  } as unknown as WebDriverClient;
  const stop = runLivePreview({ driver, appId: 'example.app', beforeCommand: async () => {}, signal }, sink);
  const pictures = async (ms: number) => {
    await pass(ms);
    return takeScreenshot.mock.calls.length;
  };

  sink.stage('ACTING');
  expect(await pictures(5000)).toBe(0);
  sink.stage('ANALYZING');
  expect(await pictures(250)).toBe(1);
  expect(read()).toMatchObject({ preview: { liveFrame: { purpose: 'LIVE_PREVIEW' } } });
  expect(await pictures(1500)).toBe(1);
  sink.frame(observed('screen1'));
  expect(await pictures(1750)).toBe(1);
  expect(await pictures(750)).toBe(2);
  sink.stage('CAPTURING');
  expect(await pictures(6500)).toBe(3);

  app.inFront = 'com.example.bank';
  sink.stage('ANALYZING');
  expect(await pictures(2500)).toBe(3);
  expect(read()).toMatchObject({ preview: { liveUnavailable: true, liveFrame: {} } });
  await stop();
});

test('a picture that is ready too late shows nothing of an earlier run', async () => {
  const { openSink, read } = open();
  openSink().frame(observed('screen1'));
  const sink = openSink();
  await settle();
  expect(read()).toMatchObject({ preview: { frame: null } });
  sink.frame(observed('screen2'));
  sink.close(true);
  await settle();
  expect(read()).toMatchObject({ preview: { frame: null, active: false } });
});
