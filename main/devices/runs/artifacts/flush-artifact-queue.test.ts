/*
 * Runs the whole way of a screenshot, from the queue through `flushArtifactQueue` to a development
 * service that the tests share. Each `setUp` begins a run of its own and queues one screenshot for
 * it. The service can be told to lose, fail or replace a reply, and the tests then compare the
 * result of the flush with what the service has stored.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { mobileTester, projectId } from '../../../../dev/service/mobile-agent.fixture.ts';
import { type Service, startService } from '../../../../dev/service/service.ts';
import { trustCertificate } from '../../../../dev/service/trust.ts';
import { openQueue, screenshotOf } from './artifact-queue.fixture.ts';
import { flushArtifactQueue } from './flush-artifact-queue.ts';

const artifacts = '/api/mobile-automation/artifacts';

let service: Service;
// The certificate is known only once the service runs, and has to be trusted before the first
// request.
beforeAll(async () => {
  service = await startService();
  trustCertificate(service.certificate.cert);
});
afterAll(() => service.stop());

/** A run that the agent has begun, and its screenshot in the queue. */
async function setUp() {
  const tester = mobileTester(service);
  const { agentToken: token, begin } = await tester.connectAgent();
  const attempt = { ...(await begin()), projectId };
  const { outbox, queue } = await openQueue();
  // The queue refuses a screenshot whose attempt the outbox does not know, so this comes before
  // `enqueue`.
  outbox.beginExecution(attempt);
  const screenshot = screenshotOf(attempt);
  await queue.enqueue(screenshot);

  const stop = new AbortController();
  const flush = (more: Partial<Parameters<typeof flushArtifactQueue>[1]> = {}) =>
    flushArtifactQueue(queue, {
      credential: { serverUrl: service.origin, token },
      signal: stop.signal,
      fetchApi: fetch,
      assertCurrent: () => {},
      ...more,
    });
  const stored = async () =>
    (await tester.ask('GET', `attempts/${attempt.attemptId}/artifacts`)).data.items.filter(
      ({ availability }: { availability: string }) => availability === 'AVAILABLE',
    );
  /** Lets time go by for both sides. */
  const wait = (ms: number) => {
    // Both clocks move by the same time; otherwise expiry dates and retry delays would drift
    // apart.
    service.control.advance(ms);
    vi.setSystemTime(Date.now() + ms);
  };
  // Only `Date` is faked. Real timers go on, so network and time limits work as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  return { flush, stop, stored, wait, outbox, queue, screenshot };
}

test('a screenshot reaches its run, and leaves the queue', async () => {
  const { flush, stored, screenshot } = await setUp();
  expect(await flush()).toEqual({ sent: 1, pending: 0, blocked: 0 });
  expect(await stored()).toMatchObject([{ fileSizeBytes: screenshot.bytes.length }]);
  expect(await flush()).toEqual({ sent: 0, pending: 0, blocked: 0 });
});

test('a picture whose arrival nobody heard of is not sent twice', async () => {
  const { flush, stored, wait } = await setUp();
  // The service stores the picture, but the agent sees a failed request and keeps the screenshot.
  service.control.loseReply(`POST ${artifacts}/complete`, { times: 1 });
  expect(await flush()).toEqual({ sent: 0, pending: 1, blocked: 0, errorCode: 'UPLOAD_FAILED' });
  // Nothing is due during the 10 s after the first failure, so this flush ends without an error
  // code.
  expect(await flush()).toMatchObject({ sent: 0, pending: 1 });
  wait(10_000);
  const sentForms = service.control.requests('POST /objects/:fileId').length;
  expect(await flush()).toMatchObject({ sent: 1, pending: 0 });
  // The same idempotency key led to the place that is filled already, so no form was sent again.
  expect(service.control.requests('POST /objects/:fileId')).toHaveLength(sentForms);
  expect(await stored()).toHaveLength(1);
});

test('a place that was kept for too short a time is asked for anew', async () => {
  const { flush, stored, wait } = await setUp();
  service.control.fail('POST /objects/:fileId', 503, undefined, { times: 1 });
  expect(await flush()).toMatchObject({ errorCode: 'UPLOAD_FAILED', blocked: 0 });
  // Long past the retry delay, and past the reservation too. The next flush renews it and sends
  // the picture in one go.
  wait(16 * 60_000);
  expect(await flush()).toEqual({ sent: 1, pending: 0, blocked: 0 });
  expect(await stored()).toHaveLength(1);
});

// The last column tells whether the screenshot is given up at once (1) or waits for another try
// (0). A 409 differs by call: only after `complete` may it pass.
test.each([
  ['upload-url', 401, 'AUTH_REQUIRED', 1],
  ['upload-url', 403, 'SCOPE_REJECTED', 1],
  ['upload-url', 409, 'UPLOAD_CONFLICT', 1],
  ['complete', 409, 'UPLOAD_CONFLICT', 0],
  ['complete', 413, 'UPLOAD_CONFLICT', 1],
  ['upload-url', 429, 'UPLOAD_FAILED', 0],
  ['upload-url', 500, 'UPLOAD_FAILED', 0],
  ['upload-url', 201, 'UPLOAD_FAILED', 1],
])('%s answered with %i means %s', async (call, status, errorCode, blocked) => {
  const { flush } = await setUp();
  service.control.fail(`POST ${artifacts}/${call}`, status, undefined, { times: 1 });
  expect(await flush()).toEqual({ sent: 0, pending: 1, blocked, errorCode });
});

test('an answer of another kind or size gives the screenshot up', async () => {
  // No JSON, no `data`, and a body that its wrapping pushes over the limit of 131,072 bytes.
  for (const answer of ['<html>', '{"code":200}', `{"code":200,"data":"${'x'.repeat(131_072)}"}`]) {
    const { flush } = await setUp();
    service.control.answer(`POST ${artifacts}/upload-url`, answer, { times: 1 });
    expect(await flush()).toMatchObject({ blocked: 1, errorCode: 'PROTOCOL_UNSUPPORTED' });
  }
});

test('a stop in the middle ends the upload until the next start, and a closed outbox hurts nobody', async () => {
  const { flush, stop, queue, outbox } = await setUp();
  // The stop comes after the first reply, so the upload ends before anything reaches the object
  // store.
  const fetchApi: typeof fetch = async (...request) => {
    const reply = await fetch(...request);
    stop.abort();
    return reply;
  };
  expect(await flush({ fetchApi })).toMatchObject({ blocked: 1, errorCode: 'CANCELLED' });
  queue.resumeRetryable();
  // `stop` stays aborted, so the next start needs a signal of its own.
  expect(await flush({ signal: new AbortController().signal })).toMatchObject({ sent: 1, pending: 0 });
  outbox.close();
  // Counting fails too, hence `null` rather than 0.
  expect(await flush()).toEqual({ sent: 0, pending: null, blocked: null, errorCode: 'STORAGE_UNAVAILABLE' });
});
