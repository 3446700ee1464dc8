/*
 * Drives the grants of a signed-in session against a test server whose routes the tests replace as
 * they go. Opening a grant checks the form of the scope first and the account second; only
 * authorize then asks for the right itself. The tests keep three outcomes apart throughout: a
 * refusal, a reply that can't be used, and a login that has changed. The last two tests hold the
 * clean-up receipt and the connection code to the same strictness.
 */
import { expect, test } from 'vitest';
import { answer, openSession, user } from '../../auth/signed-in.fixture.ts';

const signal = new AbortController().signal;
/**
 * Turns any outcome into one string to compare. The work runs inside a then, so an error thrown at
 * once and a rejected promise end up alike. The message comes last because the more specific
 * errors carry a key or a code.
 */
const codeOf = (work: () => unknown) =>
  Promise.resolve()
    .then(work)
    .then(
      () => 'allowed',
      (error) => error.messageKey ?? error.code ?? error.message,
    );

test('those who may edit a project use its secrets; a failing server is no refusal', async () => {
  const { auth, server } = await openSession();
  const scope = { serverUrl: server.origin, userId: user.id, projectId: 'p1' };
  const project = { id: 'p1', userId: 'owner', status: 'ACTIVE', name: 'App' };
  const member = (role: string) => [{ userId: user.id, role, email: 'x' }];
  // Ownership is read from the project's own userId, so a member row that says OWNER opens
  // nothing. A 403 or 404 is a refusal, while a 503, a project with another id or a malformed
  // member list is a failure. The last case would be allowed for its owner, but its name alone
  // fills the 1 MiB limit, so the reply is dropped before anyone looks at rights.
  const cases: [expected: string, project: unknown, members?: unknown, status?: number][] = [
    ['allowed', { ...project, userId: user.id }],
    ['allowed', project, member('EDITOR')],
    ['desktopSecrets.accessDenied', project, member('VIEWER')],
    ['desktopSecrets.accessDenied', project, member('OWNER')],
    ['desktopSecrets.accessDenied', project, []],
    ['desktopSecrets.accessDenied', { ...project, status: 'ARCHIVED' }, member('EDITOR')],
    ['desktopSecrets.accessDenied', null, [], 404],
    ['desktopSecrets.accessDenied', null, [], 403],
    ['desktopSecrets.failed', null, [], 503],
    ['desktopSecrets.failed', { ...project, id: 'p2' }],
    ['desktopSecrets.failed', project, 'x'],
    ['desktopSecrets.failed', { ...project, userId: user.id, name: 'x'.repeat(1024 * 1024) }],
  ];
  for (const [expected, projectReply, members, status = 200] of cases) {
    server.routes['GET /api/projects/p1'] = (_call, response) => answer(response, status, projectReply);
    server.routes['GET /api/projects/p1/members'] = (_call, response) => answer(response, 200, members);
    const access = auth.createMobileSecretAccess(scope, signal);
    // The reply labels a failed case; it is cut because one of them is over a million characters
    // long.
    expect(await codeOf(access.authorize), JSON.stringify(projectReply).slice(0, 80)).toBe(expected);
    access.dispose();
  }
});

test('a grant is for the account that is signed in', async () => {
  const { auth, server } = await openSession();
  const scope = { serverUrl: server.origin, userId: user.id };
  const environment = {
    ...scope,
    projectId: 'p1',
    recordId: 'r1',
    environmentId: 'e1',
    expectedEnvironmentVersion: 1,
  };
  // Opens the three kinds of access with the same change laid over a valid scope. The results keep
  // this order, which the lists of expected codes below rely on.
  const openAll = (change: object) => [
    codeOf(() => auth.createIosSigningAccess({ ...scope, ...change }, signal)),
    codeOf(() => auth.createMobileSecretAccess({ ...scope, projectId: 'p1', ...change }, signal)),
    codeOf(() => auth.createWebCredentialAccess({ ...environment, ...change }, signal, () => ({}))),
  ];
  expect(await Promise.all(openAll({}))).toEqual(['allowed', 'allowed', 'allowed']);
  const invalid = ['INVALID_INPUT', 'desktopSecrets.invalid', 'webCredentials.invalid'];
  // A trailing slash or an unknown key already fails the parsing, so the answer is invalid and not
  // a changed session.
  expect(await Promise.all(openAll({ serverUrl: `${server.origin}/` }))).toEqual(invalid);
  expect(await Promise.all(openAll({ token: 'x' }))).toEqual(invalid);
  const changed = ['SESSION_CHANGED', 'desktopSecrets.sessionChanged', 'webCredentials.sessionChanged'];
  // These scopes are well formed and pass the parsing; they fail because they name another account
  // or server than the one signed in.
  expect(await Promise.all(openAll({ userId: 'u2' }))).toEqual(changed);
  expect(await Promise.all(openAll({ serverUrl: 'https://other.example' }))).toEqual(changed);

  const signing = auth.createIosSigningAccess(scope, signal);
  expect(await codeOf(signing.authorize)).toBe('allowed');
  await auth.logout();
  // A grant opened before the logout is worthless after it, and the unchanged scope can't open a
  // new one either.
  expect(await codeOf(signing.authorize)).toBe('SESSION_CHANGED');
  expect(await codeOf(signing.assertCurrent)).toBe('SESSION_CHANGED');
  expect(await Promise.all(openAll({}))).toEqual(changed);
});

test('a clean-up counts as confirmed only by its own fresh receipt', async () => {
  const { auth, server } = await openSession();
  const identity = { userId: user.id, serverUrl: server.origin };
  expect(
    await codeOf(() => auth.createRevokedAttemptCleanupAccess({ ...identity, userId: 'u2' }, signal)),
  ).toBe('SESSION_CHANGED');
  const access = auth.createRevokedAttemptCleanupAccess(identity, signal);
  const ids = { agentId: 'a1', projectId: 'p1', runId: 'r1', fencingToken: 3 };
  const receipt = {
    ...ids,
    attemptId: 't1',
    cleanupRecorded: true,
    deviceReleased: false,
    cleanupConfirmedAt: '2026-01-02T03:04:05Z',
  };
  // Writes the reply by hand because the cache header is part of what is tested. Errors become
  // their message, so a plain false stays distinct from a failure.
  const confirm = (status: number, data: unknown, cache = 'no-store') => {
    server.routes['POST /api/mobile-automation/attempts/t1/revoked-cleanup'] = (_call, response) =>
      response.writeHead(status, { 'Cache-Control': cache }).end(JSON.stringify({ code: status, data }));
    return access.confirm('t1', { ...ids, sessionCleanupConfirmed: true }).catch(({ message }) => message);
  };
  expect(await confirm(200, receipt)).toBe(true);
  // The token differs from the 3 that was asked about, so this receipt confirms nothing. A 409
  // also counts as a plain no, whereas a 503 leaves the question open and throws.
  expect(await confirm(200, { ...receipt, fencingToken: 4 })).toBe(false);
  expect(await confirm(409, null)).toBe(false);
  expect(await confirm(503, null)).toBe('CLEANUP_RECEIPT_UNAVAILABLE');
  // The same receipt was accepted above; only the cache header makes it invalid here.
  expect(await confirm(200, receipt, 'max-age=60')).toBe('CLEANUP_RECEIPT_INVALID');
  expect(await confirm(200, 'x'.repeat(4096))).toBe('CLEANUP_RECEIPT_INVALID');
});

test('an agent gets a code of six digits', async () => {
  const { auth, server } = await openSession();
  const issue = (status: number, code: unknown) => {
    server.routes['POST /api/mobile-automation/auth/connection-code'] = (_call, response) =>
      answer(response, status, { code });
    return auth.issueAgentConnectionCode(['p1']).catch(({ message }) => message);
  };
  expect(await issue(200, '012345')).toEqual({ code: '012345', userId: user.id, serverUrl: server.origin });
  // The number 123456 has six digits and is still refused: only a string can keep a leading zero,
  // as in 012345.
  for (const code of ['12345', '1234567', '12345a', 123456]) {
    expect(await issue(200, code)).toBe('Invalid Agent connection code response');
  }
  // The code is well formed, but the status decides first.
  expect(await issue(403, '012345')).toBe('Agent connection code was denied');
});
