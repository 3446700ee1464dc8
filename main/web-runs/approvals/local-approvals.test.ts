import { expect, onTestFinished, test, vi } from 'vitest';
import { WebCredentialError } from '../../../shared/contracts/web-runs/web-credentials.ts';
import type { ConfirmLocalAddresses } from '../../core/consent/consent-questions.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { sampleSnapshot } from '../snapshot/sample-snapshot.fixture.ts';
import { LocalApprovalIpcHandler } from './local-approval-ipc-handler.ts';
import { openLocalApprovalStore } from './local-approval-store.ts';
import { resolveLocalApprovals } from './resolve-local-approvals.ts';

const origin = 'http://site.test';
const account = { serverUrl: 'https://service.test', userId: 'u1', projectId: 'p1' };

function setUp() {
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const store = openLocalApprovalStore(temporary.folder);
  const confirm = vi.fn<ConfirmLocalAddresses>(async () => true);
  /** What a run may reach, given the addresses of each host. */
  const resolve = (hosts: Partial<Record<string, string[]>>, allowedOrigins = [origin]) => {
    const { snapshot } = sampleSnapshot({ origin, allowedOrigins, actions: [] });
    const { environmentHash } = snapshot;
    const scope = { ...account, environmentId: 'e1', environmentHash };
    const signal = new AbortController().signal;
    const question = { snapshot, scope, signal, store, confirm };
    return resolveLocalApprovals(question, async (host) => {
      const addresses = hosts[host];
      if (!addresses) throw new Error('ENOTFOUND');
      return addresses.map((address) => ({ address, family: address.includes(':') ? 6 : 4 }));
    });
  };
  /** A run whose site has these addresses; returns why the user was asked, if he was. */
  const approve = async (addresses: string[], allowedOrigins?: string[]) => {
    confirm.mockClear();
    const hosts = { 'site.test': addresses, 'other.test': addresses };
    const approvals = await resolve(hosts, allowedOrigins);
    return [approvals[0]?.addresses, confirm.mock.calls[0]?.[0][0]?.reason] as const;
  };
  return { ...temporary, store, confirm, resolve, approve };
}

test('the user is asked about each local address once for a version of the environment', async () => {
  const { approve, store, keychain } = setUp();
  expect(await approve(['93.184.216.34'])).toEqual([undefined, undefined]);
  expect(await approve(['127.0.0.1'])).toEqual([['127.0.0.1'], 'FIRST_USE']);
  expect(await approve(['127.0.0.1'])).toEqual([['127.0.0.1'], undefined]);
  expect(await approve(['127.0.0.1', '192.168.1.5'])).toEqual([['127.0.0.1', '192.168.1.5'], 'NEW_ADDRESS']);
  expect(await approve(['192.168.1.5'])).toEqual([['127.0.0.1', '192.168.1.5'], undefined]);
  expect(await approve(['127.0.0.1'], [origin, 'http://other.test'])).toEqual([
    ['127.0.0.1'],
    'ENVIRONMENT_CHANGED',
  ]);
  expect(store.list(account)).toHaveLength(2);
  keychain.isUnlocked = false;
  expect(await approve(['127.0.0.1'])).toEqual([['127.0.0.1'], 'FIRST_USE']);
});

test('only the site itself has to be found, and an address out of reach beside others is not asked about', async () => {
  const { resolve, confirm } = setUp();
  const statistics = 'https://statistics.test';
  const answers = { 'site.test': ['fe80::1', '192.168.1.5'], 'statistics.test': ['0.0.0.0'] };
  expect(await resolve(answers, [origin, statistics])).toEqual([{ origin, addresses: ['192.168.1.5'] }]);
  expect(confirm).toHaveBeenCalledOnce();
  const found = { ...answers, 'statistics.test': ['10.0.0.1'] };
  expect(await resolve(found, [origin, statistics])).toHaveLength(2);
  expect(confirm.mock.lastCall?.[0]).toMatchObject([{ origin: statistics, reason: 'FIRST_USE' }]);
  await expect(resolve({ 'statistics.test': ['1.2.3.4'] })).rejects.toThrow('DNS_UNAVAILABLE');
  const cloud = { ...answers, 'statistics.test': ['169.254.169.254'] };
  await expect(resolve(cloud, [origin, statistics])).rejects.toThrow('ADDRESS_FORBIDDEN');
});

test('where there is no more room, the oldest address or site gives way', async () => {
  const { approve, store } = setUp();
  for (let host = 20; host > 0; host -= 1) await approve([`10.0.0.${host}`]);
  const [addresses, reason] = await approve(['10.0.0.99']);
  expect([addresses?.length, reason]).toEqual([20, 'NEW_ADDRESS']);
  expect(await approve(['10.0.0.1', '10.0.0.19', '10.0.0.99'])).toEqual([addresses, undefined]);
  expect(addresses).not.toContain('10.0.0.20');

  const environment = { ...account, environmentHash: 'a'.repeat(64) };
  for (let number = 2; number <= 101; number += 1) {
    const approval = { origin: `http://site${number}.test`, addresses: ['10.0.0.1'] };
    store.remember({ ...environment, environmentId: `e${number}` }, [approval], store.captureEpoch());
  }
  expect(store.list(account).map(({ environmentId }) => environmentId)).toEqual(
    Array.from({ length: 100 }, (_, index) => `e${index + 2}`),
  );
});

test('nothing is stored without a yes, and nothing is asked about an address out of reach', async () => {
  const { approve, confirm, store } = setUp();
  await expect(approve(['169.254.169.254'])).rejects.toThrow('ADDRESS_FORBIDDEN');
  expect(confirm).not.toHaveBeenCalled();
  confirm.mockResolvedValueOnce(false);
  await expect(approve(['127.0.0.1'])).rejects.toThrow('LOCAL_APPROVAL_INVALID');
  confirm.mockImplementationOnce(async () => {
    store.revokeProject(account);
    return true;
  });
  await expect(approve(['127.0.0.1'])).rejects.toThrow('LOCAL_APPROVAL_INVALID');
  expect(store.list(account)).toEqual([]);
});

test('a revocation that cannot be written leaves nothing allowed until all is cleared', async () => {
  const { approve, store, keychain } = setUp();
  await approve(['127.0.0.1']);
  const epoch = store.captureEpoch();
  keychain.isUnlocked = false;
  expect(() => store.revokeProject(account)).toThrow('SECURE_STORAGE_UNAVAILABLE');
  keychain.isUnlocked = true;
  expect(() => store.read()).toThrow('SECURE_STORAGE_UNAVAILABLE');
  store.clear();
  expect(store.list(account)).toEqual([]);
  expect(() => store.assertEpoch(epoch)).toThrow('LOCAL_APPROVAL_INVALID');
});

test('a page sees and takes back what is allowed, unless a run relies on it', async () => {
  const { approve, store } = setUp();
  const { environment } = sampleSnapshot({ origin, actions: [] }).snapshot;
  const isBusy = vi.fn(() => false);
  const authorize = vi.fn(async () => environment);
  const accessLost = vi.fn();
  const access = { authorize, assertCurrent: () => {}, dispose: () => {}, identity: account };
  const bind = (_scope: unknown, signal: AbortSignal) => ({ ...access, signal });
  const handler = new LocalApprovalIpcHandler({ store, bind, isBusy, accessLost });
  const scope = { ...account, recordId: 'r1', environmentId: 'e1', expectedEnvironmentVersion: 1 };
  await approve(['127.0.0.1']);
  expect(await handler.list(scope)).toMatchObject({ ok: true, entries: [{ origin }] });
  isBusy.mockReturnValue(true);
  expect(await handler.revoke({ scope, origin })).toEqual({ ok: false, messageKey: 'webLocalApproval.busy' });
  isBusy.mockReturnValue(false);
  expect(await handler.revoke({ scope, origin })).toEqual({ ok: true, entries: [] });

  authorize.mockRejectedValue(new WebCredentialError('webCredentials.accessDenied'));
  expect(await handler.list(scope)).toEqual({ ok: false, messageKey: 'webLocalApproval.accessDenied' });
  expect(accessLost).toHaveBeenCalled();
});
