/*
 * Tries the request log together with the fetch that writes to it, against a server started for
 * the test. `log.run` opens an operation, calls made inside it add their events to that log, and a
 * failure comes out as an error whose diagnostic is the event that explains it. The tests read
 * either that diagnostic or the snapshot of the log.
 */
import { expect, test } from 'vitest';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { DiscoveryDiagnostic } from '../../../shared/contracts/discovery/discovery-diagnostic.ts';
import { startServer } from '../auth/signed-in.fixture.ts';
import type { DiagnosticError } from './diagnostic-error.ts';
import { diagnosticFetch } from './diagnostic-fetch.ts';
import { RequestLog } from './request-log.ts';
import { recordLocalError, runLogged } from './run-logged.ts';

const lease = '/api/mobile-automation/discovery-runs/run-7/lease';

/**
 * Each route stands for one outcome. `/api/runs` never answers, so a call to it ends only through
 * its signal.
 */
async function openServer() {
  const server = await startServer({
    [`POST ${lease}`]: (_call, response) => response.writeHead(503).end(),
    'GET /api/projects': (_call, response) => response.end('{}'),
    'GET /session/s1/element': (_call, response) =>
      response.writeHead(404).end('{"value":{"error":"no such element"}}'),
    'GET /api/runs': () => {},
  });
  const call = (path: string, options?: RequestInit) => diagnosticFetch(`${server.origin}${path}`, options);
  // `fetch` does not reject on a 503, so the error that makes the operation fail has to be thrown
  // here.
  const failOn = async (path: string, options?: RequestInit) => {
    const response = await call(path, options);
    if (!response.ok) throw new DiscoveryContractError('AI_UNAVAILABLE', ['lease']);
  };
  return { ...server, call, failOn };
}

/**
 * Hands the error back as a value, or undefined if the work succeeded, so that a test can look at
 * its fields.
 */
const explain = (log: RequestLog, work: () => Promise<unknown>) =>
  log.run('START', work).then(
    () => undefined,
    (error: DiagnosticError) => error,
  );

test('a failure names the call that caused it, without identifiers', async () => {
  const { failOn } = await openServer();
  const log = new RequestLog();
  // The run id, the query and the lower-case method are there on purpose: the endpoint must show
  // `:id` and no token, and the method must read POST.
  const error = await explain(log, () => failOn(`${lease}?token=secret`, { method: 'post' }));
  expect(error).toMatchObject({
    code: 'AI_UNAVAILABLE',
    paths: ['lease'],
    diagnostic: {
      operation: 'SERVER',
      endpoint: '/api/mobile-automation/discovery-runs/:id/lease',
      method: 'POST',
      status: 503,
      reason: 'HTTP',
    },
  });
  const events = log.snapshot();
  // The outer two events belong to the operation itself, which has no HTTP method; the inner two
  // belong to the fetch.
  expect(events.map(({ kind, method }) => `${kind} ${method}`)).toEqual([
    'REQUEST LOCAL',
    'REQUEST POST',
    'ERROR POST',
    'ERROR LOCAL',
  ]);
  for (const event of events) DiscoveryDiagnostic.parse(event);
});

test('a call that was got over does not explain a later failure', async () => {
  const { call, failOn } = await openServer();
  const log = new RequestLog();
  const work = async () => {
    // The 503 is caught inside its own operation and stays in the log as an error, yet the
    // TypeError below must not be blamed on it.
    await runLogged('RECOVER', () => failOn(lease, { method: 'POST' }).catch(() => {}));
    await call('/api/projects');
    throw new TypeError('secret detail');
  };
  expect(await explain(log, work)).toMatchObject({
    message: 'INTERNAL_ERROR',
    diagnostic: { operation: 'START', method: 'LOCAL', reason: 'LOCAL', code: 'INTERNAL_ERROR' },
  });
  const stage = async () => recordLocalError('screen-check', new DiscoveryContractError('APP_BLOCKED'));
  await log.run('EXPLORE', stage);
  // The last event is the end of the EXPLORE operation, so the recorded error stands just before
  // it.
  expect(log.snapshot().at(-2)).toMatchObject({ endpoint: 'screen-check', code: 'APP_BLOCKED' });
});

test('tells how a call failed', async () => {
  const { call } = await openServer();
  const log = new RequestLog();
  const stop = new AbortController();
  // Whether this comes before or during the second call, the signal is aborted by the time that
  // call fails, and its reason is no time limit, hence CANCELLED.
  setImmediate(() => stop.abort());
  await log.run('EXPLORE', async () => {
    await call('/api/runs', { signal: AbortSignal.timeout(1) }).catch(() => {});
    await call('/api/runs', { signal: stop.signal }).catch(() => {});
    await diagnosticFetch('http://127.0.0.1:1/session').catch(() => {});
    await diagnosticFetch('http://files.invalid:1/bucket/key?signature=secret').catch(() => {});
    // Reading the body is what records the NATIVE error; the 404 alone gives only the HTTP one.
    await (await call('/session/s1/element')).json();
    recordLocalError('ACTION_OBSERVE', new DiscoveryContractError('LEASE_LOST'));
  });
  const failures = log.snapshot().filter(({ kind }) => kind === 'ERROR');
  expect(
    failures.map(({ operation, endpoint, reason, code }) => [operation, endpoint, reason, code]),
  ).toEqual([
    ['SERVER', '/api/runs', 'TIMEOUT', undefined],
    ['SERVER', '/api/runs', 'CANCELLED', undefined],
    ['APPIUM', '/session', 'NETWORK', undefined],
    ['STORAGE', '/storage/object', 'NETWORK', undefined],
    ['APPIUM', '/session/:id/element', 'HTTP', undefined],
    ['APPIUM', '/session/:id/element', 'NATIVE', 'APPIUM_ELEMENT_NOT_FOUND'],
    ['EXPLORE', 'ACTION_OBSERVE', 'CANCELLED', 'LEASE_LOST'],
  ]);
});

test('keeps the newest 200 events, and nothing once it is cleared', async () => {
  const log = new RequestLog();
  // A run leaves two events, so 101 runs make 202, and the two of the first run drop out.
  for (let run = 0; run < 101; run += 1) await log.run('EXPLORE', async () => {});
  expect(log.snapshot()).toHaveLength(200);
  expect(log.snapshot()[0]?.requestId).toBe(log.snapshot()[1]?.requestId);
  // Cleared while the operation is still open, so the event for its end must not appear afterwards
  // either.
  await log.run('STOP', async () => log.clear());
  expect(log.snapshot()).toEqual([]);
});
