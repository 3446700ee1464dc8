/*
 * Drives the handlers that renew and give up an agent against a local service that both tests
 * share. The web run refuses to stop and the keychain can be locked, so the tests show which
 * failures may hold up the loss of an agent and which may not.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import { HostActivity } from '../../core/activity/host-activity.ts';
import { createOperationQueue } from '../../core/activity/operation-queue.ts';
import { setUpComputer } from '../../core/agent/agent-computer.fixture.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import { createAgentHandlers } from './agent-handlers.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

/**
 * Neither `agent:rotate` nor `agent:disconnect` uses the page; it is here because a handler takes
 * one as its second argument.
 */
const page = { isDestroyed: () => false, send: () => {}, setBackgroundThrottling: () => {} };
const disconnected = { status: 'disconnected', projectIds: [] };

/** A computer whose web run can never be ended. */
function setUp() {
  const computer = setUpComputer(service);
  const { name, registry } = computer;
  const onLogout = vi.fn();
  // The handlers are called straight from this map, without the sender check that `handleTrusted`
  // puts around them. The registry itself plays the desktop services, so renewing and
  // disconnecting act on the agent's real files.
  const handlers = createAgentHandlers({
    activity: new HostActivity(),
    enqueue: createOperationQueue(),
    agentRegistry: registry,
    consentService: { request: vi.fn() },
    readLocalOutboxSummary: vi.fn(),
    desktopServices: registry as unknown as DesktopServices,
    webRunService: { stop: () => Promise.reject(new Error('journal unreadable')) },
    deviceBridge: { onLogout },
  });
  return {
    ...computer,
    onLogout,
    register: () => registry.register({ name, projectIds: ['prj_dalmuri'] }),
    rotate: () => handlers['agent:rotate'](undefined, page),
    disconnect: () => handlers['agent:disconnect'](undefined, page),
  };
}

test('an agent is renewed and given up although a web run cannot be ended', async () => {
  const { disconnect, onLogout, register, rotate } = setUp();
  await register();
  expect(await rotate()).toMatchObject({ status: 'registered' });
  expect(await disconnect()).toEqual(disconnected);
  // Once for both steps: renewing stops web runs only, while disconnecting also hands the device
  // bridge to `endUserRuns`.
  expect(onLogout).toHaveBeenCalledOnce();
});

test('a damaged agent is given up by hand, but none behind a locked keychain', async () => {
  const { disconnect, folder, keychain, register } = setUp();
  await register();
  writeFileSync(join(folder.path, 'agent-session.enc'), 'from another keychain');
  // Behind a locked keychain nobody can tell a damaged file from a good one, so the file has to
  // stay.
  keychain.isUnlocked = false;
  expect(await disconnect()).toMatchObject({ error: 'LOCAL_STORAGE_FAILED' });
  expect(readdirSync(folder.path)).toContain('agent-session.enc');

  keychain.isUnlocked = true;
  expect(await disconnect()).toEqual(disconnected);
  expect(await register()).toMatchObject({ status: 'registered' });
});
