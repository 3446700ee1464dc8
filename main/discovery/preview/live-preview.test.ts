import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { decodeFlatPicture, letPicturesShow } from '../../../dev/test/flat-picture.ts';
import { tinyPng } from '../../devices/webdriver/scripted-server.fixture.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { runLivePreview } from './live-preview.ts';
import { DiscoveryPreviewStore } from './preview-store.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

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
  const store = new DiscoveryPreviewStore(decodeFlatPicture);
  const { signal } = new AbortController();
  const openSink = () => store.open({ ...user, ...run, executionEpoch: 1 }, signal);
  return { signal, openSink, read: () => store.read(user, run) };
}

const pass = async (ms: number) => {
  await letPicturesShow();
  await vi.advanceTimersByTimeAsync(ms);
  await letPicturesShow();
};

test('live pictures leave the device to a run that works on it, but not for ever, and the last is not cut short', async () => {
  const { signal, openSink, read } = open();
  const sink = openSink();
  const app = { inFront: 'example.app' };
  const takeScreenshot = vi.fn(async (_: { signal: AbortSignal }) => tinyPng);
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

  app.inFront = 'example.app';
  const last = Promise.withResolvers<string>();
  takeScreenshot.mockReturnValueOnce(last.promise);
  expect(await pictures(2500)).toBe(4);
  const stopped = stop();
  expect(takeScreenshot.mock.lastCall?.[0].signal.aborted).toBe(false);
  last.resolve(tinyPng);
  await stopped;
  expect(await pictures(10_000)).toBe(4);
});
