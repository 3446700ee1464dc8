/*
 * Runs the credential handler and the vault together on a temporary folder, with a mocked
 * authorization. setUp gives each test its own stores, and the handler gets whatever the authorize
 * mock currently answers. By changing that answer the tests present a new version of the
 * environment, refuse access or hold a request open. The last test calls the vault directly,
 * without the handler.
 */
import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebCredentialError } from '../../../shared/contracts/web-runs/web-credentials.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { openLocalApprovalStore } from '../approvals/local-approval-store.ts';
import { contentHash } from '../snapshot/content-hash.ts';
import { sampleSnapshot } from '../snapshot/sample-snapshot.fixture.ts';
import { WebCredentialIpcHandler } from './web-credential-ipc-handler.ts';
import { openWebCredentialVault } from './web-credential-vault.ts';

const values = { username: 'mina', password: 'secret-word' };
const { environment } = sampleSnapshot({ origin: 'https://site.test', actions: [] }).snapshot;
const localTargetId = randomUUID();
const account = { serverUrl: 'https://service.test', userId: 'u1', projectId: 'p1' };
const request = { ...account, recordId: 'r1', environmentId: environment.id, expectedEnvironmentVersion: 1 };
/**
 * Has to equal the scope that the handler builds from the request, field by field, since the vault
 * lists by deep equality.
 */
const scope = {
  ...account,
  environmentId: environment.id,
  environmentHash: contentHash(environment),
  localTargetId,
};
const stored = { ok: true, fields: ['username', 'password'] };
const empty = { ok: true, fields: [] };

function setUp() {
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const { folder, keychain } = temporary;
  const vault = openWebCredentialVault(folder);
  const approvals = openLocalApprovalStore(folder);
  const authorize = vi.fn(async () => environment);
  const isBusy = vi.fn(() => false);
  const handler = new WebCredentialIpcHandler({
    vault,
    approvals,
    bind: (_scope, signal) => ({
      authorize,
      assertCurrent: () => {},
      dispose: () => {},
      signal,
      identity: account,
    }),
    // One fixed id for every server, so logins saved through the handler fall under the scope
    // above.
    localTarget: () => localTargetId,
    isBusy,
  });
  return { keychain, vault, approvals, authorize, isBusy, handler };
}

test('an environment has one login, for its present version on this computer', async () => {
  const { handler, authorize, vault } = setUp();
  expect(await handler.list(request)).toEqual(empty);
  expect(await handler.register({ scope: request, values })).toEqual(stored);
  // Saving again replaces the first login, which the single entry below confirms.
  expect(await handler.register({ scope: request, values })).toEqual(stored);
  expect(vault.read().entries).toHaveLength(1);

  // Another version means another content hash: the stored login stays in the vault but no longer
  // matches the listing.
  authorize.mockResolvedValue({ ...environment, version: 2 });
  expect(await handler.list(request)).toEqual(empty);
  expect(vault.read().entries).toHaveLength(1);
  expect(await handler.register({ scope: request, values })).toEqual(stored);
  expect(vault.read().entries).toHaveLength(1);
  // Removal goes by environment, not by exact version.
  expect(await handler.remove(request)).toEqual(empty);
  expect(vault.read().entries).toEqual([]);
});

test('whoever lost his right to the project loses what is kept for it, and nothing else', async () => {
  const { handler, authorize, vault, approvals } = setUp();
  const elsewhere = { ...scope, projectId: 'p2' };
  vault.replace(scope, values);
  vault.replace(elsewhere, values);
  // Approvals are remembered under a scope without the id of this computer.
  const { localTargetId: _, ...version } = scope;
  approvals.remember(
    version,
    [{ origin: 'http://site.test', addresses: ['127.0.0.1'] }],
    approvals.captureEpoch(),
  );
  // This message key is the one that makes whileAuthorized forget the project; other failures
  // leave the stores alone.
  authorize.mockRejectedValue(new WebCredentialError('webCredentials.accessDenied'));
  expect(await handler.list(request)).toEqual({ ok: false, messageKey: 'webCredentials.accessDenied' });
  // The project p2 belongs to the same user on the same server, so only the project id keeps its
  // login from being removed.
  expect(vault.read().entries.map((entry) => entry.scope.projectId)).toEqual(['p2']);
  expect(approvals.list(account)).toEqual([]);
});

test('a login is neither stored nor told while a run, another request or a clearing is in the way', async () => {
  const { handler, authorize, isBusy, vault, keychain } = setUp();
  const refusal = (name: string) => ({ ok: false, messageKey: `webCredentials.${name}` });
  const register = () => handler.register({ scope: request, values });
  isBusy.mockReturnValue(true);
  expect(await register()).toEqual(refusal('busy'));
  isBusy.mockReturnValue(false);
  // A password of 4097 characters fails the schema, so the request is refused before any
  // authorization is asked for.
  const tooLong = { ...values, password: 'x'.repeat(4097) };
  expect(await handler.register({ scope: request, values: tooLong })).toEqual(refusal('invalid'));

  // An answer held back keeps the first request pending, so the listing below meets the busy flag.
  const answer = Promise.withResolvers<typeof environment>();
  authorize.mockReturnValueOnce(answer.promise);
  const slow = register();
  expect(await handler.list(request)).toEqual(refusal('busy'));
  // Clearing is allowed while a request is pending. It raises the generation from 0 to 1, and the
  // slow request, which noted 0, fails once its authorization arrives.
  handler.clear();
  answer.resolve(environment);
  expect(await slow).toEqual(refusal('sessionChanged'));
  expect(vault.read().entries).toEqual([]);

  // With the keychain locked the vault's work fails, and the handler reports that as unavailable
  // storage.
  keychain.isUnlocked = false;
  expect(await register()).toEqual(refusal('storageUnavailable'));
});

test('a value is typed for the run that it was stored for alone, and never told by a failure', async () => {
  const { vault } = setUp();
  vault.replace(scope, values);
  const [{ ref } = { ref: '' }] = vault.list(scope);
  const fillNative = vi.fn(async () => {});
  const use = { ref, scope, field: 'password' as const, assertCurrent: async () => {}, fillNative };
  const live = new AbortController().signal;
  await vault.use({ ...use, signal: live });
  expect(fillNative.mock.calls).toEqual([[values.password]]);

  // The ref is valid and only the computer's id differs, which is enough for the login not to be
  // found.
  const elsewhere = { ...scope, localTargetId: randomUUID() };
  await expect(vault.use({ ...use, scope: elsewhere, signal: live })).rejects.toThrow('CREDENTIAL_NOT_FOUND');
  await expect(vault.use({ ...use, signal: AbortSignal.abort() })).rejects.toThrow('EXECUTION_ENDED');
  // The driver's message holds the password on purpose, to show that it does not get through.
  fillNative.mockRejectedValue(new Error(`cannot type ${values.password}`));
  const failure = await vault.use({ ...use, signal: live }).catch((error) => error);
  // The cause is checked too, since an attached original error would carry the password along.
  expect([failure.message, failure.cause]).toEqual(['CREDENTIAL_FILL_FAILED', undefined]);
});
