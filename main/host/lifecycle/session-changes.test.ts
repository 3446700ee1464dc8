import { expect, test, vi } from 'vitest';
import type { AgentState } from '../../../shared/contracts/channels/agent-state.ts';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import type { EndedSession } from '../../core/session/ended-session.ts';
import { SessionChanges } from './session-changes.ts';

const session = { userId: 'u1', email: 'ada@example.org', name: 'Ada', expiresAt: '2030-01-01T00:00:00Z' };
const disconnected: AgentState = { status: 'disconnected', projectIds: [] };

type Step = 'webRun' | 'webRunCleanUp' | 'credentials' | 'agent' | 'revocation' | 'login' | 'session';

const signedOut = { session: Promise.resolve(null) };

/** Notes each step as it happens; a step given here waits for its promise, or fails with it. */
function createChanges(steps: Partial<Record<Step, Promise<unknown>>> = {}) {
  const events: string[] = [];
  const activity = new HostActivity();
  const step = (name: Step, result: unknown) => async () => {
    events.push(name);
    const given = await steps[name];
    events.push(`${name} done`);
    return (name in steps ? given : result) as never;
  };
  const note = (event: string) => () => void events.push(event);
  const auth = {
    getSession: step('session', session),
    getServerUrl: () => 'https://one.example',
    setServerUrl: async (origin: string) => void events.push(`server ${origin}`),
    assertLoginPossible: vi.fn(),
    startLoginFlow: step('login', session),
    cancelLogin: note('cancel login'),
    endSession: () => {
      events.push('signed out');
      return { revoke: step('revocation', undefined) } as unknown as EndedSession;
    },
  };
  const changes = new SessionChanges({
    activity,
    enqueue: createOperationQueue(),
    auth,
    webRunService: {
      stop: step('webRun', undefined),
      hasPending: () => 'webRunCleanUp' in steps,
      recover: step('webRunCleanUp', undefined),
    },
    webCredentialService: { clear: step('credentials', undefined) },
    deviceBridge: { onLogout: note('devices') },
    virtualDeviceSetup: { cancel: note('set-up') },
    desktopServices: { invalidateDiscovery: note('discovery'), disconnect: step('agent', disconnected) },
    discoveryGuard: { resetSession: note('guard') },
    notifyPage: note('page'),
  });
  return { activity, auth, changes, events };
}

function failing(message: string): Promise<never> {
  const failure = Promise.reject(new Error(message));
  failure.catch(() => {});
  return failure;
}

test('a login begins only when the former user has left nothing running', async () => {
  const webRun = Promise.withResolvers<undefined>();
  const { activity, changes, events } = createChanges({ ...signedOut, webRun: webRun.promise });
  const login = changes.login();
  await expect(changes.login()).rejects.toThrow('LOGIN_REQUIRED');
  await new Promise(setImmediate);
  expect(events.splice(0)).toEqual([
    'session',
    'session done',
    'set-up',
    'webRun',
    'devices',
    'credentials',
    'credentials done',
  ]);
  expect([activity.isBusy, activity.sessionGeneration]).toEqual([true, 1]);

  webRun.resolve(undefined);
  expect(await login).toEqual(session);
  expect(events).toEqual(['webRun done', 'agent', 'agent done', 'login', 'login done']);
  expect(activity.isBusy).toBe(false);
});

test('a login cancelled while the former session is left never opens the browser', async () => {
  const { activity, changes, events } = createChanges(signedOut);
  const login = changes.login();
  changes.cancelLogin();
  await expect(login).rejects.toThrow('DESKTOP_LOGIN_CANCELLED');
  expect(events).not.toContain('login');
  expect(activity.isBusy).toBe(false);
});

test('what a web run has left is cleaned up after the login, which does not wait for it', async () => {
  const { changes, events } = createChanges({ ...signedOut, webRunCleanUp: new Promise(() => {}) });
  expect(await changes.login()).toEqual(session);
  expect(events.slice(-2)).toEqual(['login done', 'webRunCleanUp']);
});

test('a login that is not needed, or cannot begin, takes nothing from anybody', async () => {
  const signedIn = createChanges();
  expect(await signedIn.changes.login()).toEqual(session);
  const locked = createChanges(signedOut);
  locked.auth.assertLoginPossible.mockImplementation(() => {
    throw new Error('Secure OS credential storage is unavailable');
  });
  await expect(locked.changes.login()).rejects.toThrow('Secure OS credential storage');
  for (const { activity, events } of [signedIn, locked]) {
    expect(events).toEqual(['session', 'session done']);
    expect(activity.isBusy).toBe(false);
  }
});

test.each([
  ['credentials that stay', { credentials: failing('disk full') }, 'WEB_CREDENTIAL_CLEANUP_FAILED'],
  [
    'an agent that stays',
    { agent: Promise.resolve({ status: 'error', error: 'REVOCATION_UNCONFIRMED', projectIds: [] }) },
    'REVOCATION_UNCONFIRMED',
  ],
  ['a web run that does not stop', { webRun: failing('browser lost') }, 'browser lost'],
])('a logout signs out in spite of %s, and tells so', async (_case, steps, message) => {
  const { changes, events } = createChanges(steps);
  await expect(changes.logout()).rejects.toThrow(message);
  expect(events.slice(0, 2)).toEqual(['set-up', 'signed out']);
  expect(events.at(-1)).toBe('revocation done');
});

test('whoever signs in next waits neither for the server nor for a run that cannot be ended', async () => {
  const { changes, events } = createChanges({
    ...signedOut,
    webRun: failing('journal unreadable'),
    revocation: new Promise(() => {}),
  });
  void changes.logout();
  expect(await changes.login()).toEqual(session);
  expect(events).toContain('revocation');
});

test('the server changes only for another address, and only without a session', async () => {
  const signedIn = createChanges();
  await signedIn.changes.changeServer('https://ONE.example:443/');
  expect(signedIn.events).toEqual([]);
  await expect(signedIn.changes.changeServer('https://two.example')).rejects.toThrow(
    'Log out before changing the server',
  );
  expect(signedIn.activity.sessionGeneration).toBe(0);
  await expect(signedIn.changes.changeServer('http://two.example')).rejects.toThrow(
    'Use an HTTPS server origin',
  );

  const { changes, events } = createChanges(signedOut);
  await changes.changeServer('https://two.example');
  expect(events.at(-1)).toBe('server https://two.example');
});

test('a session that ends by itself is told to the page at once, before anything has stopped', async () => {
  const { activity, changes, events } = createChanges({
    webRun: failing('lost'),
    credentials: failing('locked'),
  });
  changes.afterInvalidation();
  expect(events).toEqual(['credentials', 'set-up', 'guard', 'discovery', 'devices', 'page']);
  expect(activity.sessionGeneration).toBe(1);
  await new Promise(setImmediate);
  expect(events.slice(6)).toEqual(['webRun', 'agent', 'agent done']);
});
