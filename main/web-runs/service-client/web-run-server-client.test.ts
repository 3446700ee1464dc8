/*
 * Runs the service client, the cleanup report and the credential authorizer against a local test
 * server through a signed-in session. Each test puts handlers into `server.routes`, makes a call,
 * and judges it by the code that `codeOf` draws from the outcome and by the requests that the
 * server received. Handlers are replaced between cases, so the cases of a test must run one after
 * another.
 */
import { randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { answer, openSession, user } from '../../core/auth/signed-in.fixture.ts';
import { sampleSnapshot } from '../snapshot/sample-snapshot.fixture.ts';
import { confirmLocalTargetCleanup } from './confirm-local-target-cleanup.ts';
import { createWebCredentialAuthorizer } from './web-credential-authorizer.ts';
import { createWebRunServerClient } from './web-run-server-client.ts';

const localTargetId = randomUUID();
const secret = 'a'.repeat(64);
const now = new Date().toISOString();
/**
 * Its controller is dropped at once, so nothing can abort this signal.
 */
const never = new AbortController().signal;
const runs = '/api/projects/p1/automation-runs';

async function setUp() {
  const { auth, server } = await openSession();
  const headers = () => ({ agentToken: 'agent', targetProof: secret, executionToken: 'run' });
  const client = auth.createWebRunUserControl('p1', headers, never, createWebRunServerClient);
  return { auth, server, client };
}

/**
 * Makes one comparable value of any outcome. The order matters: an error with a `messageKey` or
 * `code` is known by that, one without them by its HTTP status, such as 409, and the rest by their
 * name.
 */
const codeOf = (work: Promise<unknown>) =>
  work.then(
    () => 'fine',
    (error) => error.messageKey ?? error.code ?? error.status ?? error.name,
  );

test('a reply counts only when it is surely the one of the service', async () => {
  const { client, server } = await setUp();
  const registration = { protocolVersion: 1, localTargetId, busy: false };
  const noStore = { 'cache-control': 'no-store' };
  const envelope = (data: unknown, code = 200) => JSON.stringify({ code, data });
  // The status alone isn't enough: a 200 without `no-store`, or with 201 inside the envelope, is
  // refused, and so is a 409 without `no-store`. The HTML page of a gateway still keeps its status
  // of 502. The body of 4,194,305 spaces is one byte more than 4 MiB.
  const cases: [expected: unknown, status: number, headers: Record<string, string>, body: string][] = [
    ['fine', 200, noStore, envelope(registration)],
    ['INPUT_INVALID', 200, {}, envelope(registration)],
    ['INPUT_INVALID', 200, noStore, envelope(registration, 201)],
    ['INPUT_INVALID', 200, noStore, ' '.repeat(4_194_305)],
    ['PROTOCOL_UNSUPPORTED', 200, noStore, envelope({ ...registration, more: 1 })],
    [409, 409, noStore, envelope(null, 409)],
    ['INPUT_INVALID', 409, {}, envelope(null, 409)],
    [502, 502, { 'content-type': 'text/html' }, '<h1>Bad gateway</h1>'],
  ];
  for (const [expected, status, headers, body] of cases) {
    server.routes['POST /api/projects/p1/web-local-targets'] = (_call, response) =>
      response.writeHead(status, headers).end(body);
    // The body names the case when it fails, cut to 99 characters so that the huge one doesn't
    // flood the output.
    expect(await codeOf(client.register(localTargetId, true)), body.slice(0, 99)).toBe(expected);
  }
  // Every case sends the same request, so the first call stands for all of them. It also shows
  // that `true` for evidence becomes `evidenceProtocolVersion: 1`.
  const [call] = server.callsOf('POST /api/projects/p1/web-local-targets');
  expect(JSON.parse(call?.body ?? '')).toEqual({ localTargetId, evidenceProtocolVersion: 1 });
  expect(call?.headers).toMatchObject({
    'x-vostrel-agent-token': 'agent',
    'x-vostrel-target-proof': secret,
    'x-vostrel-run-proof': 'run',
  });
});

test('a replay takes only the answer for events of a run that is over', async () => {
  const { client, server } = await setUp();
  const event = { schemaVersion: 1 as const, sequence: 1, type: 'RUN_STATE' as const, stepId: null };
  const ack = { serverTime: now, runId: 'run1', acknowledgedClientSequence: 1, deadlineAt: now };
  // The fields of `reply` are laid over an otherwise valid acknowledgement, so a case differs from
  // the others only in what it passes.
  const replayTo = (reply: object) => {
    server.routes[`POST ${runs}/run1/events`] = (_call, response) =>
      answer(response, 200, { ...ack, leaseExpiresAt: null, ...reply });
    return codeOf(client.replayEvents('run1', [{ ...event, payload: { status: 'RUNNING' } }]));
  };
  expect(await replayTo({ continueExecution: false, metadataOnly: true })).toBe('fine');
  // An ordinary acknowledgement lacks `metadataOnly`, and even with that flag a replay must not be
  // told to continue.
  expect(await replayTo({ continueExecution: false })).not.toBe('fine');
  expect(await replayTo({ continueExecution: true, metadataOnly: true })).not.toBe('fine');
});

test('a picture goes to its own place, without the session, or nowhere', async () => {
  const { client, server } = await setUp();
  const uploadId = randomUUID();
  const place = `projects/p1/web-runs/run1/screenshots/${uploadId}.png`;
  const uploads = `POST ${runs}/run1/evidence/uploads`;
  const artifact = { id: 'art1', runId: 'run1', stepId: 's1', kind: 'SCREENSHOT', mimeType: 'image/png' };
  const picture = { ...artifact, sizeBytes: 3, expiresAt: now, status: 'READY' };
  // An upload policy is base64 of JSON. Its expiration has to agree with `uploadExpiresAt`, which
  // is why one second more is refused below.
  const policyUntil = (time: number) =>
    Buffer.from(JSON.stringify({ expiration: new Date(time).toISOString() })).toString('base64');
  // Returns the outcome followed by the requests in the order they arrived. The calls are cleared
  // first, so that those of an earlier upload don't count. The prefix with the upload id is cut
  // off, which leaves `/complete` or `/fail`.
  const send = async (fields: object = {}, url = `${server.origin}/store`, signal = never) => {
    server.calls.length = 0;
    server.routes[uploads] = ({ body }, response) => {
      // The form repeats the checksum that the client announced, as the client's own picture
      // decides it. `fields` comes last in the form, so a case can replace a single entry or add
      // one.
      const { checksumSha256 } = JSON.parse(body);
      const form = {
        key: `bucket/${place}`,
        'Content-Type': 'image/png',
        Policy: policyUntil(Date.parse(now)),
      };
      const upload = { url, fields: { ...form, 'x-amz-checksum-sha256': checksumSha256, ...fields } };
      answer(response, 201, { uploadId, expiresAt: now, uploadExpiresAt: now, artifact: null, upload });
    };
    const result = await codeOf(client.uploadEvidence('run1', 's1', Buffer.from('png'), signal));
    return [result, ...server.calls.map(({ route }) => route.replace(`${uploads}/${uploadId}`, ''))];
  };
  server.routes['POST /store'] = (_call, response) => response.writeHead(204).end();
  server.routes[`${uploads}/${uploadId}/complete`] = (_call, response) => answer(response, 200, picture);

  expect(await send()).toEqual(['fine', uploads, 'POST /store', '/complete']);
  const [stored] = server.callsOf('POST /store');
  // The store is not the service, so neither the user's session nor the agent's token may reach
  // it.
  expect(stored?.headers.authorization).toBeUndefined();
  expect(stored?.headers['x-vostrel-agent-token']).toBeUndefined();

  // No `POST /store` between the two requests means that the picture was not sent, while the
  // service still learns that the upload failed.
  const refused = ['OUTPUT_NOT_SAFE', uploads, '/fail'];
  expect(await send({ key: `../${place}` })).toEqual(refused);
  expect(await send({ key: 'elsewhere.png' })).toEqual(refused);
  expect(await send({ Policy: policyUntil(Date.parse(now) + 1000) })).toEqual(refused);
  expect(await send({ file: 'x' })).toEqual(refused);
  expect(await send({}, 'http://store.test/')).toEqual(refused);

  // Here the picture did reach the store, but 200 isn't the 204 that the first upload got, so the
  // upload is reported as failed.
  server.routes['POST /store'] = (_call, response) => response.writeHead(200).end();
  expect(await send()).toEqual(['OUTPUT_NOT_SAFE', uploads, 'POST /store', '/fail']);
  const stop = new AbortController();
  // The handler doesn't answer; it aborts the caller's signal while the upload is under way. After
  // that not even `/fail` is sent.
  server.routes['POST /store'] = () => stop.abort();
  expect(await send({}, undefined, stop.signal)).toEqual(['OUTPUT_NOT_SAFE', uploads, 'POST /store']);
});

test('a computer says that it is clean by its proof alone', async () => {
  const { server } = await setUp();
  const route = `/api/web-automation/local-targets/${localTargetId}/cleanup`;
  // The mock records its arguments, so the request can be examined after the call.
  const confirm = vi.fn((_call, response) => answer(response, 200, { cleanupConfirmed: true }));
  server.routes[`POST ${route}`] = confirm;
  const report = {
    kind: 'UNCLAIMED' as const,
    projectId: 'p1',
    idempotencyKey: randomUUID(),
    cleanupConfirmed: true as const,
  };
  await confirmLocalTargetCleanup(server.origin, localTargetId, secret, report);
  const [{ headers, body }] = confirm.mock.calls[0] ?? [];
  // A session was opened above, yet the report carries no authorization: the target's proof has to
  // be enough.
  expect([headers['x-vostrel-target-proof'], headers.authorization]).toEqual([secret, undefined]);
  expect(JSON.parse(body)).toEqual(report);
});

test('an environment is given to whoever may run its record, in the version that he saw', async () => {
  const { auth, server } = await openSession();
  const { snapshot } = sampleSnapshot({ origin: 'https://site.test', actions: [] });
  const { environment } = snapshot;
  const scope = {
    serverUrl: server.origin,
    userId: user.id,
    projectId: 'p1',
    recordId: 'r1',
    environmentId: environment.id,
    expectedEnvironmentVersion: 1,
  };
  const setup = {
    recordId: 'r1',
    testCaseId: 'tc1',
    recordVersion: 0,
    canExecute: true,
    automationEnabled: true,
    evidenceCaptureEnabled: true,
    environments: [environment],
    scripts: [],
    nextBeforeVersion: null,
  };
  // `status`, `owner` and `version` steer the reply's status, the project and the scope; any other
  // field changes the setup in the reply. So `recordId: 'r2'` alters the answer while the scope
  // still asks for `r1`, which ends as failed.
  const ask = async ({ status = 200, owner = user.id, version = 1, ...changes }) => {
    const project = { id: 'p1', userId: owner, status: 'ACTIVE' };
    server.routes['GET /api/projects/p1'] = (_call, response) => answer(response, 200, project);
    // With no members, owning the project is the only way in, so the owner `u2` shuts the user
    // out.
    server.routes['GET /api/projects/p1/members'] = (_call, response) => answer(response, 200, []);
    server.routes['GET /api/projects/p1/web-execution-setup'] = (_call, response) =>
      answer(response, status, { ...setup, ...changes });
    const wanted = { ...scope, expectedEnvironmentVersion: version };
    const access = auth.createWebCredentialAccess(wanted, never, createWebCredentialAuthorizer);
    // Access is disposed of whether it was granted or refused, before the next case opens its own.
    return codeOf(access.authorize().finally(access.dispose));
  };
  expect(await ask({})).toBe('fine');
  expect(await ask({ owner: 'u2' })).toBe('webCredentials.accessDenied');
  expect(await ask({ version: 2 })).toBe('webCredentials.invalid');
  expect(await ask({ canExecute: false })).toBe('webCredentials.invalid');
  expect(await ask({ status: 404 })).toBe('webCredentials.invalid');
  expect(await ask({ status: 500 })).toBe('webCredentials.failed');
  expect(await ask({ recordId: 'r2' })).toBe('webCredentials.failed');
});
