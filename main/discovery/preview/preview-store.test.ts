import { expect, test } from 'vitest';
import { decodeFlatPicture, letPicturesShow } from '../../../dev/test/flat-picture.ts';
import { tinyPng } from '../../devices/webdriver/scripted-server.fixture.ts';
import type { PreviewCapture } from '../run/preview-sink.ts';
import { DiscoveryPreviewStore } from './preview-store.ts';

const identity = { serverUrl: 'https://service.test', userId: 'u1' };
const run = { projectId: 'p1', runId: 'run1' };
const owner = { ...identity, ...run, executionEpoch: 1 };

/** A picture of this size, as far as its header tells. */
function screenshot(width: number, height: number, stated = width): PreviewCapture {
  const png = Buffer.from(tinyPng, 'base64');
  png.writeUInt32BE(width, 16);
  png.writeUInt32BE(height, 20);
  const screenshotBase64 = png.toString('base64');
  return { screenshotBase64, width: stated, height, observationRef: 'screen1', capturedAt: 1 };
}

function open() {
  const store = new DiscoveryPreviewStore(decodeFlatPicture);
  const stop = new AbortController();
  const read = (more = {}, who = identity) => store.read(who, { ...run, ...more });
  return { store, stop, read, show: () => store.open(owner, stop.signal) };
}

test.each([
  [screenshot(1080, 2400), [460, 1024]],
  [screenshot(400, 300), [400, 300]],
  [screenshot(400, 300, 401), null],
  [screenshot(5000, 4001), null],
])('shows a screen as small as a page needs it, or says that it can not', async (capture, size) => {
  const { read, show } = open();
  show().frame(capture);
  await letPicturesShow();
  const { preview } = read() as { preview: { unavailable: boolean; frame: PreviewCapture | null } };
  expect(preview.frame && [preview.frame.width, preview.frame.height]).toEqual(size);
  expect(preview.unavailable).toBe(size === null);
});

test('belongs to one run and its owner, and only its latest writer changes it', async () => {
  const { store, stop, read, show } = open();
  const first = show();
  first.frame(screenshot(400, 300));
  await letPicturesShow();
  const { revision: afterRevision } = (read() as { preview: { revision: number } }).preview;
  expect(read({ afterRevision })).toMatchObject({ unchanged: true, preview: null });
  for (const foreign of [read({ runId: 'run2' }), read({}, { ...identity, userId: 'u2' })])
    expect(foreign).toMatchObject({ unchanged: false, preview: null });

  first.frame(screenshot(400, 300));
  const second = show();
  second.liveFrame(screenshot(400, 300));
  second.liveFrame(null);
  first.frame(screenshot(400, 300));
  first.close(true);
  await letPicturesShow();
  expect(read({ afterRevision })).toMatchObject({
    preview: { active: true, frame: null, liveFrame: { width: 400 }, liveUnavailable: true },
  });
  stop.abort();
  second.stage('ACTING');
  expect(read()).toMatchObject({ preview: { active: false, stage: null, liveFrame: { width: 400 } } });
  second.frame(screenshot(400, 300));
  second.close(true);
  await letPicturesShow();
  expect(read()).toMatchObject({ preview: { frame: null, liveFrame: null } });
  store.clear();
  expect(read()).toMatchObject({ preview: null });
});
