/*
 * Follows an agent from registration to revocation and compares three views of it: the state that
 * the registry answers, the service's records and the agent files in the computer's folder. The
 * service is shared, so each computer looks up its own agents by its unique name. Replies are
 * held, lost or failed so that a logout, another login or a kill falls between the server's work
 * and the computer's. Again and again the question is whether an agent that is live on the server
 * can still be found and revoked from here.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import { setUpComputer } from './agent-computer.fixture.ts';
import type { AgentRegistryOptions } from './agent-registry.ts';
import { openAgentStores } from './agent-stores.ts';

const exchange = 'POST /api/mobile-automation/auth/exchange-code';
const revocation = 'POST /api/mobile-automation/agents/:agentId/revoke';
const both = ['prj_dalmuri', 'prj_harbour'];
const disconnected = { status: 'disconnected', projectIds: [] };

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

function setUp(options?: Partial<AgentRegistryOptions>) {
  const computer = setUpComputer(service, options);
  const { name, folder, registry } = computer;
  // Revoked agents are included, so the length tells how many the service has made under this
  // name.
  const agents = () => service.control.records.agents.where({ name }).all();
  return {
    ...computer,
    agents,
    liveAgents: () => agents().filter(({ revoked }) => !revoked),
    // The session file lies in the same folder and is left out by the prefix.
    files: () => readdirSync(folder.path).filter((file) => file.startsWith('agent')),
    register: (projectIds = both) => registry.register({ name, projectIds }),
  };
}

/** Lets the service wait with its reply to a request that has already arrived. */
async function hold(route: string, work: () => unknown) {
  const gate = Promise.withResolvers<void>();
  // Counted before the work begins, since earlier requests on this route would otherwise pass for
  // the new one.
  const before = service.control.requests(route).length;
  service.control.delay(route, gate.promise, { times: 1 });
  const result = work();
  await vi.waitFor(() => expect(service.control.requests(route).length).toBeGreaterThan(before));
  // The result travels inside an object. Returned bare, it would be awaited by this async
  // function, and the caller could not release the reply it waits for.
  return { result, release: gate.resolve };
}

test('a computer becomes an agent, changes its token and stops being one', async () => {
  const { registry, restart, name, agents, files, register } = setUp();
  expect(await registry.getState()).toEqual(disconnected);
  const state = await registry.register({ name: `  ${name} `, projectIds: both });
  expect(state).toEqual({ status: 'registered', agentId: agents()[0]?.id, name, projectIds: both });
  // A second registry over the same folder knows the agent only from the files.
  expect(await restart().registry.getState()).toEqual(state);
  expect(await register()).toMatchObject({ error: 'ALREADY_REGISTERED', agentId: agents()[0]?.id });

  const [before] = agents();
  expect(await registry.rotate()).toEqual(state);
  expect(agents()[0]?.token).not.toBe(before?.token);
  expect(await restart().registry.getState()).toEqual(state);
  // The revocation journal, in which a registration notes its agent on the way, has left no file
  // behind.
  expect(files()).toEqual(['agent-session.enc']);

  expect(await registry.disconnect()).toEqual(disconnected);
  expect([agents().length, agents()[0]?.revoked, files()]).toEqual([1, true, []]);
});

test('refuses a registration that does not fit', async () => {
  const { registry } = setUp();
  // A blank name, 101 characters, no project, the same project twice and 51 projects are all
  // turned down before the server is asked.
  for (const request of [
    { name: '   ', projectIds: both },
    { name: 'n'.repeat(101), projectIds: both },
    { name: 'Desk', projectIds: [] },
    { name: 'Desk', projectIds: ['a', 'a'] },
    { name: 'Desk', projectIds: Array.from({ length: 51 }, String) },
  ]) {
    expect(await registry.register(request)).toMatchObject({ error: 'INVALID_INPUT' });
  }
});

test('an agent with fewer projects than asked for is revoked, at once or later', async () => {
  const { registry, agents, liveAgents, files, register } = setUp();
  const registerForLess = async () => {
    const { result, release } = await hold(exchange, register);
    const codes = service.control.records.connectionCodes;
    // The connection code is cut to one project while its exchange is held, so the server grants
    // one of the two that were asked for.
    for (const code of codes.where({}).all()) codes.change(code, { projectIds: ['prj_dalmuri'] });
    release();
    return result;
  };
  // No agent is named, since none is left: the service made one and has already revoked it.
  expect(await registerForLess()).toEqual({ status: 'error', error: 'REQUEST_FAILED', projectIds: [] });
  expect([agents().length, liveAgents(), files()]).toEqual([1, [], []]);

  // This time the immediate revocation fails once. The agent stays live and is kept in the
  // journal.
  service.control.fail(revocation, 503, undefined, { times: 1 });
  await registerForLess();
  const pending = { error: 'REVOCATION_UNCONFIRMED', agentId: liveAgents()[0]?.id };
  // The service would accept a revocation by now, so this answer shows that neither the state
  // query nor a registration repeats it on its own.
  expect(await registry.getState()).toMatchObject(pending);
  expect(await register()).toMatchObject(pending);
  expect(await registry.retryPendingRevocation(pending.agentId ?? '')).toBe(true);
  expect([liveAgents(), await registry.getState()]).toEqual([[], disconnected]);
});

test('a registration whose reply was lost can be repeated', async () => {
  const { register } = setUp();
  service.control.loseReply(exchange, { times: 1 });
  // Nothing was adopted from the lost reply, so no agent on this computer stands in the way of the
  // second attempt.
  expect(await register()).toMatchObject({ error: 'REQUEST_FAILED' });
  expect(await register()).toMatchObject({ status: 'registered' });
});

test.each([
  ['expires', () => service.control.expireSessions('seoyeon')],
  ['is ended', ({ auth }) => auth.logout()],
  ['gives way to another', ({ login }) => login('haruto')],
] satisfies [string, (computer: ReturnType<typeof setUp>) => unknown][])(
  'a session that %s during a registration leaves no agent behind',
  async (_how, endSession) => {
    const computer = setUp();
    const { registry, login, liveAgents, register } = computer;
    // The exchange has reached the service before the session ends, so the agent comes into being
    // for a user who is gone when the reply arrives.
    const { result, release } = await hold(exchange, register);
    await endSession(computer);
    release();
    expect(await result).toMatchObject({ error: 'ACCOUNT_CHANGED' });
    // Still live, because the session that could have revoked it is over.
    const [agent] = liveAgents();

    login('haruto');
    // The waiting revocation belongs to Seoyeon, so Haruto is neither told of it nor kept from a
    // plain answer.
    expect(await registry.getState()).toEqual(disconnected);
    expect(await registry.disconnect()).toEqual(disconnected);
    login('seoyeon');
    // Back under the first account the same agent turns up again, and a disconnect now settles it.
    expect(await registry.getState()).toMatchObject({ error: 'REVOCATION_UNCONFIRMED', agentId: agent?.id });
    expect(await registry.disconnect()).toEqual(disconnected);
    expect(liveAgents()).toEqual([]);
  },
);

test('a session that is over has its agent revoked while the next user already signs in', async () => {
  const { auth, registry, register, login, liveAgents, files } = setUp();
  await register();
  const session = auth.endSession() ?? undefined;
  // Held at the revocation, the agent is already gone from the files while the server has not
  // answered yet.
  const { result, release } = await hold(revocation, () => registry.disconnect(session));
  login('haruto');
  // This would hang if the revocation stood in the queue, because the reply is released only
  // afterwards.
  expect(await registry.getState()).toEqual(disconnected);
  release();
  expect(await result).toEqual(disconnected);
  // The old session itself is ended last, since it is what the agent was revoked with.
  await session?.revoke();
  expect([liveAgents(), files()]).toEqual([[], []]);
  expect(await auth.getSession()).toMatchObject({ userId: 'usr_haruto' });
});

test('a computer killed between any two steps still finds its agent and can revoke it', async () => {
  const fixture = fileURLToPath(new URL('./killed-agent.fixture.ts', import.meta.url));
  // Each number has its own computer and its own process, so the six lives can run side by side.
  const lives = [2, 3, 4, 5, 6, 7].map(async (deadlyChange) => {
    const { name, folder, restart, agents, liveAgents, files } = setUp();
    const child = spawn(process.execPath, [fixture, name, service.origin, String(deadlyChange), name], {
      // What the killed process leaves behind goes with the folder.
      env: { ...process.env, TMPDIR: folder.path },
      stdio: 'inherit',
    });
    // An exit by signal has no exit code. A child that finished or failed by itself would give a
    // number here.
    expect(await once(child, 'exit')).toEqual([null, 'SIGKILL']);
    // For each of these moments the service had already made the agent, so there is something to
    // lose.
    expect(agents()).toHaveLength(1);

    const { registry } = restart();
    const { status } = await registry.getState();
    // Registered or an error will do, depending on the moment of the kill. Only disconnected would
    // mean that the agent was forgotten.
    expect(status, `killed before change ${deadlyChange}`).not.toBe('disconnected');
    expect(await registry.disconnect()).toEqual(disconnected);
    expect([liveAgents(), files()]).toEqual([[], []]);
  });
  await Promise.all(lives);
});

test.each(['register', 'rotate'] as const)(
  'an agent whose token cannot be saved by %s is revoked',
  async (change) => {
    // This first computer only lends its folder to the credential store. The second one uses that
    // store together with a journal in its own folder.
    const { folder } = setUp();
    const { credentialStore } = openAgentStores(folder);
    const save = vi.spyOn(credentialStore, 'save');
    const { registry, register, agents, liveAgents, files } = setUp({ credentialStore });
    // The rotation needs an agent that was saved properly, so saving starts to fail only after
    // this.
    if (change === 'rotate') await register();
    save.mockImplementation(() => {
      throw new Error('ENOSPC');
    });
    const state = change === 'rotate' ? await registry.rotate() : await register();
    // The error still names the agent, although it is revoked by the time the answer arrives.
    expect(state).toMatchObject({ error: 'LOCAL_STORAGE_FAILED', agentId: agents()[0]?.id });
    expect([liveAgents(), files(), await registry.getState()]).toEqual([[], [], disconnected]);
  },
);

test('without the server a computer forgets its agent, but not that it has to be revoked', async () => {
  const { auth, registry, restart, login, files, liveAgents, register } = setUp();
  await register();
  // With this request failing the registry cannot learn who is signed in, and the failure lasts
  // until it is healed.
  const heal = service.control.fail('GET /api/mobile-automation/auth/desktop-session', 503);
  expect(await registry.disconnect()).toMatchObject({ error: 'REVOCATION_UNCONFIRMED' });
  heal();
  await auth.logout();
  // The credential is gone, and the journal alone remembers the agent.
  expect(files()).toEqual(['agent-revocations.enc']);
  expect(await registry.getState()).toMatchObject({ error: 'LOGIN_REQUIRED' });

  login('seoyeon');
  // The restarted registry has the target from the file, and the right account to revoke it with.
  expect(await restart().registry.disconnect()).toEqual(disconnected);
  expect([liveAgents(), files()]).toEqual([[], []]);
});

test('what another account has left waits for that account', async () => {
  const { registry, login, liveAgents, register } = setUp();
  await register();
  login('haruto');
  // Haruto's disconnect drops Seoyeon's credential, but his session cannot revoke her agent, so
  // the answer stays unconfirmed.
  expect(await registry.disconnect()).toMatchObject({ error: 'REVOCATION_UNCONFIRMED' });
  // Her pending revocation does not keep him from having an agent of his own.
  expect(await register(['prj_harbour'])).toMatchObject({ status: 'registered' });
  await registry.disconnect();
  login('seoyeon');
  // The one left is hers. His own disconnect revoked only his agent.
  expect(liveAgents()).toHaveLength(1);
  await registry.disconnect();
  expect(liveAgents()).toEqual([]);
});

test('a credential behind a locked keychain stays, and one that nobody can read makes room for a new agent', async () => {
  const { registry, folder, keychain, liveAgents, register } = setUp();
  await register();
  keychain.isUnlocked = false;
  // A locked keychain may open again, so the file is kept. The next query after unlocking finds
  // the agent registered.
  expect(await registry.getState()).toMatchObject({ error: 'SECURE_STORAGE_UNAVAILABLE' });
  keychain.isUnlocked = true;
  expect(await registry.getState()).toMatchObject({ status: 'registered' });

  const [agent] = liveAgents();
  const path = join(folder.path, 'agent-session.enc');
  const { id: agentId, name, userId } = agent ?? {};
  // The file decrypts and still tells whose agent it is, but the token does not have the required
  // form. That is enough to revoke the agent, though not to use it.
  const broken = { serverUrl: service.origin, userId, agentId, name, projectIds: both, token: 'old form' };
  writeFileSync(path, folder.cipher.encrypt(JSON.stringify(broken)));
  expect(await registry.getState()).toMatchObject({ error: 'REVOCATION_UNCONFIRMED', agentId });
  expect(await registry.disconnect()).toEqual(disconnected);
  expect(liveAgents()).toEqual([]);

  await register();
  // Neither file can be decrypted, so nothing tells which agent to revoke, and both count as
  // empty.
  writeFileSync(path, 'from another keychain');
  writeFileSync(join(folder.path, 'agent-revocations.enc'), 'from another keychain');
  expect(await registry.getState()).toEqual(disconnected);
  expect(await register()).toMatchObject({ status: 'registered' });
});

test('a journal that is full keeps what it has, and the credential stays', async () => {
  const { folder, restart, files, register } = setUp();
  await register();
  const serverUrl = 'https://elsewhere.example';
  // All 256 places are taken by targets of another server, which this account cannot clear. The
  // computer's own agent would be the 257th.
  const targets = Array.from({ length: 256 }, (_, index) => ({
    serverUrl,
    userId: 'usr_other',
    agentId: `agt_${index}`,
    name: '',
  }));
  const journal = folder.cipher.encrypt(JSON.stringify({ version: 1, targets }));
  const path = join(folder.path, 'agent-revocations.enc');
  writeFileSync(path, journal);
  // Without a place in the journal the credential is the last trace of the agent, so giving it up
  // is refused.
  expect(await restart().registry.disconnect()).toMatchObject({ error: 'LOCAL_STORAGE_FAILED' });
  expect(readFileSync(path)).toEqual(journal);
  expect(files()).toContain('agent-session.enc');
});
