import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import { setUpComputer } from '../agent/agent-computer.fixture.ts';
import { openSecureStore } from '../storage/secure-json-store.ts';
import { IosSigningService } from './ios-signing-service.ts';
import { MobileSecretService } from './mobile-secret-service.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

const settings = { teamId: 'AB12CD34EF', wdaBundleId: 'com.example.runner' };
const signal = new AbortController().signal;

function setUp({ replyTimeoutMs = 10_000 } = {}) {
  const computer = setUpComputer(service);
  const { auth, folder } = computer;
  const open = (fileName: string) => openSecureStore(folder, fileName, { durable: true });
  const account = { serverUrl: service.origin, userId: 'usr_seoyeon' };
  return {
    ...computer,
    signing: new IosSigningService({ auth, store: open('ios-signing.enc'), replyTimeoutMs }),
    secrets: new MobileSecretService({ auth, store: open('mobile-qa-secrets.enc'), replyTimeoutMs }),
    account,
    project: { ...account, projectId: 'prj_dalmuri' },
    files: () => readdirSync(folder.path).filter((file) => !file.startsWith('desktop')),
    write: (fileName: string, entries: unknown[]) => open(fileName).save({ schemaVersion: 1, entries }),
  };
}

test('signing settings are replaced and removed with their account, for a hundred accounts', async () => {
  const { signing, account, files, write } = setUp();
  expect(await signing.get(account)).toEqual({ ok: true, settings: null });
  const others = Array.from({ length: 99 }, (_, index) => ({
    scope: { ...account, userId: `usr_${index}` },
    settings,
  }));
  write('ios-signing.enc', others);
  const save = (teamId: string) => signing.save({ scope: account, settings: { ...settings, teamId } });
  expect(await save('AAAAAAAAAA')).toMatchObject({ ok: true });
  expect(await save('BBBBBBBBBB')).toMatchObject({ settings: { teamId: 'BBBBBBBBBB' } });
  expect(await signing.resolve(account, signal)).toEqual({ ...settings, teamId: 'BBBBBBBBBB' });

  write('ios-signing.enc', [...others, { scope: { ...account, userId: 'usr_99' }, settings }]);
  expect(await save('AAAAAAAAAA')).toEqual({ ok: false, code: 'STORAGE_UNAVAILABLE' });

  write('ios-signing.enc', [{ scope: account, settings }]);
  expect(await signing.remove(account)).toEqual({ ok: true, settings: null });
  expect(files()).toEqual([]);
});

test('a secret is found by its name in its project alone, and never replaced', async () => {
  const { secrets, project, files, write } = setUp();
  const harbour = { ...project, projectId: 'prj_harbour' };
  const register = (name: string, value: string, scope = project) => secrets.register({ scope, name, value });
  for (const name of ['pin', 'Pin', 'login.pw']) {
    expect(await register(name, `${name} value`)).toEqual({ ok: true, names: [name] });
  }
  expect(await register('pin', 'new')).toEqual({ ok: false, messageKey: 'desktopSecrets.duplicate' });
  expect(await register('pin', 'harbour value', harbour)).toMatchObject({ ok: true });
  expect(await secrets.list(project)).toEqual({ ok: true, names: ['Pin', 'login.pw', 'pin'] });
  expect(await secrets.resolve(project, 'pin', signal)).toBe('pin value');
  expect(await secrets.resolve(harbour, 'Pin', signal)).toBeUndefined();
  await expect(secrets.resolve(project, 'two words', signal)).rejects.toThrow('desktopSecrets.invalid');

  const full = Array.from({ length: 100 }, (_, index) => ({ scope: harbour, name: `n${index}`, value: 'v' }));
  write('mobile-qa-secrets.enc', full);
  expect(await register('pin', 'one more')).toEqual({ ok: false, messageKey: 'desktopSecrets.limit' });
  write('mobile-qa-secrets.enc', full.slice(0, 1));
  expect(await secrets.remove({ scope: harbour, name: 'absent' })).toEqual({ ok: true, names: [] });
  expect(files()).toHaveLength(1);
  await secrets.remove({ scope: harbour, name: 'n0' });
  expect(files()).toEqual([]);
});

test('only the signed-in account gets in, and to a project only those who may edit it', async () => {
  const { signing, secrets, account, project, login, auth } = setUp();
  await signing.save({ scope: account, settings });
  const before = service.control.requests().length;
  const name = 'pin';
  for (const value of ['', 'v'.repeat(4097)]) {
    expect(await secrets.register({ scope: project, name, value })).toMatchObject({
      messageKey: 'desktopSecrets.invalid',
    });
  }
  expect(await signing.get({ ...account, extra: 1 } as never)).toEqual({ ok: false, code: 'INVALID_INPUT' });
  expect(service.control.requests()).toHaveLength(before);

  const sessionChanged = { ok: false, messageKey: 'desktopSecrets.sessionChanged' };
  login('emma');
  expect(await signing.get(account)).toEqual({ ok: false, code: 'SESSION_CHANGED' });
  expect(await secrets.list(project)).toEqual(sessionChanged);
  expect(await secrets.list({ ...project, userId: 'usr_emma' })).toEqual({
    ok: false,
    messageKey: 'desktopSecrets.accessDenied',
  });
  await auth.logout();
  expect(await secrets.list(project)).toEqual(sessionChanged);
  await expect(signing.resolve(account, signal)).rejects.toThrow('SESSION_CHANGED');
});

test('a slow server ends the wait of a page, and a lost session the operation', async () => {
  const { signing, secrets, account, project, auth } = setUp({ replyTimeoutMs: 50 });
  const gate = Promise.withResolvers<void>();
  for (const route of ['GET /api/projects/:projectId', 'GET /api/mobile-automation/auth/desktop-session']) {
    service.control.delay(route, gate.promise, { times: 1 });
  }
  const failed = { ok: false, messageKey: 'desktopSecrets.failed' };
  const replies = await Promise.all([signing.get(account), secrets.list(project)]);
  gate.resolve();
  expect(replies).toEqual([{ ok: false, code: 'FAILED' }, failed]);

  const listing = secrets.list(project);
  await auth.logout();
  expect(await listing).toEqual(failed);
});

test('a run asks again when no answer comes, and takes a refusal at its word', async () => {
  const { signing, secrets, account, project } = setUp();
  await signing.save({ scope: account, settings });
  await secrets.register({ scope: project, name: 'pin', value: '1234' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const outcomeOf = async (work: Promise<unknown>) => {
    let outcome: unknown;
    const done = work.catch(({ message }) => message).then((result) => (outcome = { result }));
    while (!outcome) {
      await nextTurn();
      vi.advanceTimersByTime(10);
    }
    return (await done).result;
  };
  const sessionRoute = 'GET /api/mobile-automation/auth/desktop-session';
  const projectRoute = 'GET /api/projects/:projectId';
  const readSigning = (until = signal) => signing.resolve(account, until);
  const readSecret = (until = signal) => secrets.resolve(project, 'pin', until);
  const { control } = service;
  for (const [route, read, value, failure] of [
    [sessionRoute, readSigning, settings, 'SERVICE_UNREACHABLE'],
    [projectRoute, readSecret, '1234', 'desktopSecrets.failed'],
  ] as const) {
    control.fail(route, 503, undefined, { times: 2 });
    control.answer(route, '403 Forbidden', { status: 403, times: 1 });
    expect(await outcomeOf(read())).toEqual(value);

    const heal = control.fail(route, 503);
    expect(await outcomeOf(read())).toBe(failure);
    const { length } = control.requests(route);
    const stop = new AbortController();
    const stopped = read(stop.signal).catch(({ message }) => message);
    while (control.requests(route)[length]?.replySize === undefined) await nextTurn();
    stop.abort(new Error('stopped'));
    expect(await stopped).toBe('stopped');
    heal();
  }

  const { length } = control.requests(projectRoute);
  control.fail(projectRoute, 403, undefined, { times: 1 });
  expect(await outcomeOf(readSecret())).toBe('desktopSecrets.accessDenied');
  expect(control.requests(projectRoute)).toHaveLength(length + 1);
  control.fail(sessionRoute, 401, undefined, { times: 1 });
  expect(await outcomeOf(readSigning())).toBe('SESSION_CHANGED');
});

test('a vault behind a locked keychain is never overwritten, and one that nobody can read begins anew', async () => {
  const { signing, secrets, account, project, keychain, folder, files, auth } = setUp();
  const name = 'pin';
  const replies = async () => [
    await signing.get(account),
    await signing.save({ scope: account, settings }),
    await signing.remove(account),
    await secrets.list(project),
    await secrets.register({ scope: project, name, value: 'v' }),
    await secrets.remove({ scope: project, name }),
  ];
  const unavailable = [
    ...Array(3).fill({ ok: false, code: 'STORAGE_UNAVAILABLE' }),
    ...Array(3).fill({ ok: false, messageKey: 'desktopSecrets.storageUnavailable' }),
  ];
  keychain.isUnlocked = false;
  expect(await replies()).toEqual(unavailable);
  keychain.isUnlocked = true;
  for (const fileName of ['ios-signing.enc', 'mobile-qa-secrets.enc']) {
    writeFileSync(join(folder.path, fileName), 'from another keychain');
  }
  expect(await replies()).not.toContainEqual(expect.objectContaining({ ok: false }));
  // Removing one's own last entry leaves what may have been another account's.
  expect(files()).toEqual(['ios-signing.enc.unreadable', 'mobile-qa-secrets.enc.unreadable']);

  const heal = service.control.fail('DELETE /api/mobile-automation/auth/desktop-session', 503);
  await auth.logout().catch(() => {});
  heal();
  keychain.isUnlocked = false;
  signing.clear();
  secrets.clear();
  expect(files()).toEqual([]);
});
