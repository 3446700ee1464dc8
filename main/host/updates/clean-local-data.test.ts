/*
 * Runs the cleaning of local data against a test service and real files in a folder. The setup
 * wires the device, discovery and web run engines, the vaults and the agent registry around that
 * one folder, and registers an agent. Each test then damages a file, locks the keychain or makes
 * the service fail, cleans, and judges the outcome mainly by the file names that are left. All
 * tests share one service, so agents are looked up by name there and failures set on it have to be
 * lifted again.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import { DeviceUse } from '../../core/activity/device-use.ts';
import { setUpComputer } from '../../core/agent/agent-computer.fixture.ts';
import { openAgentStores } from '../../core/agent/agent-stores.ts';
import { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import { openSecureStore } from '../../core/storage/secure-json-store.ts';
import { IosSigningService } from '../../core/vaults/ios-signing-service.ts';
import { MobileSecretService } from '../../core/vaults/mobile-secret-service.ts';
import { createDeviceEngine } from '../../devices/device-engine.ts';
import { outboxFileName } from '../../devices/runs/outbox/outbox-file-name.ts';
import { removeOutboxes } from '../../devices/runs/outbox/outbox-files.ts';
import type { OutboxIdentity } from '../../devices/runs/outbox/outbox-identity.ts';
import { SqliteResultOutbox } from '../../devices/runs/outbox/sqlite-result-outbox.ts';
import { createDiscoveryEngine } from '../../discovery/discovery-engine.ts';
import { createWebRunEngine } from '../../web-runs/web-run-engine.ts';
import { cleanLocalData } from './clean-local-data.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

/** A computer that is an agent and keeps something in each vault. */
async function setUp() {
  const computer = setUpComputer(service);
  const { auth, folder, name, registry } = computer;
  const vault = (fileName: string) => {
    // An empty list of entries is enough: saving it puts a file into the folder, which the
    // cleaning then has to remove.
    const store = openSecureStore(folder, fileName, { durable: true });
    store.save({ schemaVersion: 1, entries: [] });
    return store;
  };
  const clearPageCache = vi.fn(async () => {});
  const devices = createDeviceEngine({ userData: folder.path });
  const { automationServer, deviceBridge } = devices;
  // Nothing is busy here, so no running exploration or web run plays into the results.
  const deviceUse = new DeviceUse({ isDiscoveryBusy: () => false, workerStatus: () => 'idle' });
  const data = {
    ...devices,
    ...createDiscoveryEngine({
      secureFolder: folder,
      auth,
      agentRegistry: registry,
      consentService: new AutomationConsentService({
        readAccount: async () => null,
        deviceBridge,
        confirm: async () => false,
      }),
      deviceBridge,
      deviceUse,
      decodePicture: () => undefined,
      readIosSigning: async () => null,
      automationServer,
    }),
    ...createWebRunEngine({
      secureFolder: folder,
      auth,
      agentRegistry: registry,
      deviceUse,
      ensureAgentProject: () => registry.getState(),
      browserWorkerEntry: '',
    }),
    clearPageCache,
    removeOutboxes: (agent: OutboxIdentity) => removeOutboxes(folder.path, agent),
    auth,
    desktopServices: registry,
    agentStores: openAgentStores(folder),
    secureFolder: folder,
    iosSigningVault: new IosSigningService({ auth, store: vault('ios-signing.enc') }),
    mobileSecretVault: new MobileSecretService({ auth, store: vault('mobile-qa-secrets.enc') }),
  };
  // Without a registered agent there would be nothing to revoke, and the cleaning would skip the
  // outboxes, as it needs the agent's record to tell whose they are.
  await registry.register({ name, projectIds: ['prj_dalmuri'] });
  return {
    ...computer,
    data,
    clearPageCache,
    clean: () => cleanLocalData(data),
    files: () => readdirSync(folder.path),
  };
}

test('leaves nothing of the user behind, and no agent on the server', async () => {
  const { clean, clearPageCache, files, name } = await setUp();
  // Proves that there is something to remove; with an empty folder the checks below would say
  // nothing about the files.
  expect(files()).toHaveLength(4);
  expect(await clean()).toMatchObject({ success: true });
  // Looks at both ends: the folder is empty, and the service itself has the agent down as revoked.
  expect([files(), service.control.records.agents.where({ name }).all()[0]?.revoked]).toEqual([[], true]);
  expect(clearPageCache).toHaveBeenCalledOnce();
});

test('removes what the agent has not sent, but nothing of another account', async () => {
  const { clean, files, folder, registry } = await setUp();
  const agent = await registry.getState();
  const agentId = 'agentId' in agent ? (agent.agentId ?? '') : '';
  // Two outboxes that differ in the user alone, with the same server, agent and device. Opening
  // and closing each one leaves its file behind. The results keep the order of the users, so the
  // second name is that of the other account.
  const names = ['usr_seoyeon', 'usr_emma'].map(async (userId) => {
    const owner = { serverUrl: service.origin, userId, agentId };
    const name = outboxFileName(owner, 'android', 'phone-1');
    (await SqliteResultOutbox.open(join(folder.path, name), owner)).close();
    return name;
  });
  const [, others] = await Promise.all(names);
  await clean();
  expect(files().filter((name) => name.endsWith('.sqlite'))).toEqual([others]);
});

test('removes the records of web runs also when nobody can read them again', async () => {
  const { clean, files, folder } = await setUp();
  writeFileSync(join(folder.path, 'web-run-state.enc'), 'from another keychain');
  // A folder with another one inside it, so removing single files would not be enough to empty the
  // list.
  mkdirSync(join(folder.path, 'web-run-workers/vostrel-web-browser-x'), { recursive: true });
  expect(await clean()).toMatchObject({ success: true });
  expect(files()).toEqual([]);
});

test('clears the vaults and the session also offline, and remembers the agent to be revoked', async () => {
  const { clean, files, login } = await setUp();
  const session = 'api/mobile-automation/auth/desktop-session';
  // Both requests on the session answer 503, and each call returns a function that ends its
  // failure.
  const recoveries = ['GET', 'DELETE'].map((method) => service.control.fail(`${method} /${session}`, 503));
  // The failure is told only after every step has had its turn, which is why the vaults are gone
  // although the call rejects.
  await expect(clean()).rejects.toThrow('REVOCATION_UNCONFIRMED');
  expect(files()).toEqual(['agent-revocations.enc']);

  // The first cleaning also ended the session, so the user has to log in again before the second
  // can get the remembered revocation through and drop its file.
  for (const recover of recoveries) recover();
  login('seoyeon');
  await clean();
  expect(files()).toEqual([]);
});

test('removes an agent that nobody can read again, but none behind a locked keychain', async () => {
  const { clean, files, folder, keychain, login } = await setUp();
  writeFileSync(join(folder.path, 'agent-session.enc'), 'from another keychain');
  // While the keychain is locked, an unreadable file may still be good, so the agent's file has to
  // stay. The vaults are cleared all the same, as that goes without reading them.
  keychain.isUnlocked = false;
  await expect(clean()).rejects.toThrow('LOCAL_STORAGE_FAILED');
  expect(files()).toEqual(['agent-session.enc']);

  // Now the keychain answers and the content still makes no sense, so the file counts as lost and
  // may go.
  keychain.isUnlocked = true;
  login('seoyeon');
  await clean();
  expect(files()).toEqual([]);
});

test('removes what is left of an exploration that nobody can read again', async () => {
  const { clean, data, files, folder } = await setUp();
  const journal = 'discovery-owner.enc';
  writeFileSync(join(folder.path, journal), 'from another keychain');
  expect(data.discoveryController.isBusy()).toBe(false);
  await clean();
  // The journal has to be gone and the controller back at its idle phase, ready for another
  // exploration.
  expect([files(), data.discoveryController.getState().phase]).toEqual([[], 'IDLE']);
});
