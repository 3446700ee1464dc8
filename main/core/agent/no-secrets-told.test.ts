/*
 * Runs the operations of the agent and of both vaults against spoiled server replies and then
 * again without them. Whatever they return or throw is gathered, together with the console calls,
 * the request log and the raw files of the folder. All of it becomes one text, in which the
 * beginning of no known secret may appear.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import { RequestLog } from '../diagnostics/request-log.ts';
import { openSecureStore } from '../storage/secure-json-store.ts';
import { IosSigningService } from '../vaults/ios-signing-service.ts';
import { MobileSecretService } from '../vaults/mobile-secret-service.ts';
import { setUpComputer } from './agent-computer.fixture.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

test('agent and vaults tell no secret, whatever the server answers', async () => {
  const levels = ['log', 'info', 'warn', 'error'] as const;
  // The spies keep the arguments of each call for the search below and print nothing.
  const consoleSpies = levels.map((level) => vi.spyOn(console, level).mockImplementation(() => {}));
  const { registry, auth, folder, name } = setUpComputer(service);
  const store = openSecureStore(folder, 'mobile-qa-secrets.enc', { durable: true });
  const secrets = new MobileSecretService({ auth, store });
  const signing = new IosSigningService({ auth, store });

  const value = 'correct horse battery staple';
  const agentToken = `vst_agent_${'5'.repeat(48)}`;
  const account = { serverUrl: service.origin, userId: 'usr_seoyeon' };
  const scope = { ...account, projectId: 'prj_dalmuri' };
  const device = { deviceId: 'R5', platform: 'android', status: 'READY', isRealDevice: true } as const;
  const { signal } = new AbortController();
  // These are functions and not promises, since the whole list runs four times: twice for each of
  // the two replies.
  const operations = [
    () => registry.register({ name, projectIds: ['prj_dalmuri'] }),
    () => registry.getState(),
    () => registry.rotate(),
    () => registry.reportDeviceInventory([device]),
    () => registry.withExecutionCredential(async () => {}),
    () => secrets.register({ scope, name: 'pin', value }),
    () => secrets.register({ scope, name: 'pin', value: value.repeat(200) }),
    () => secrets.list(scope),
    () => secrets.resolve({ ...scope, userId: value }, value, signal),
    // The other vault's content does not fit here.
    () => signing.get(account),
  ];

  const told: unknown[] = [];
  const log = new RequestLog();
  const runAll = async () => {
    for (const operation of operations) {
      // A rejection becomes an outcome like any other, so errors are searched too and the next
      // operation still runs.
      told.push(await log.run('START', operation as () => Promise<unknown>).catch((error) => error));
    }
  };
  const automation = '/api/mobile-automation';
  const routes = ['auth/exchange-code', 'auth/agent-session', 'auth/agent-rotate', 'agents/devices'].map(
    (path) => `${path === 'auth/agent-session' ? 'GET' : 'POST'} ${automation}/${path}`,
  );
  // The first reply breaks off inside the token, so it is no valid JSON, and a parser's message
  // could quote it. The second parses, but has a number as its `agentId` and names no projects.
  const replies = [
    `{"data":{"agentToken":"${agentToken}`,
    JSON.stringify({ data: { agentToken, agentId: 7 } }),
  ];
  for (const reply of replies) {
    // Status 200 makes the client look into the body instead of giving up at the status.
    const heals = routes.map((route) => service.control.answer(route, reply, { status: 200 }));
    await runAll();
    for (const heal of heals) heal();
    await runAll();
  }

  const tokens = service.control.requests().map(({ token }) => token ?? '');
  // Empty tokens have to go, because every text contains the empty string and the search would
  // fail.
  const known = new Set([value, agentToken, ...tokens.filter(Boolean)]);
  // Two secrets are set above, so at least three others must have reached the server; otherwise
  // the search would prove little.
  expect(known.size).toBeGreaterThan(4);
  // Latin-1 turns each byte into one character, so even encrypted files can be searched for plain
  // ASCII text.
  const files = readdirSync(folder.path).map((file) => readFileSync(join(folder.path, file), 'latin1'));
  const lines = consoleSpies.flatMap((spy) => spy.mock.calls);
  // By default `inspect` shortens deep objects, long strings and long arrays, and a secret in the
  // part left out would go unnoticed.
  const everything = inspect([told, lines, log.snapshot(), files], {
    depth: 20,
    maxStringLength: null,
    maxArrayLength: null,
    showHidden: true,
  });
  // Shows that the failing paths were really taken.
  expect(told.filter((outcome) => outcome instanceof Error).length).toBeGreaterThan(4);
  // Searching for the first 24 characters also finds a secret that was cut short.
  for (const secret of known) expect(everything).not.toContain(secret.slice(0, 24));
  for (const spy of consoleSpies) spy.mockRestore();
});
