import { isCancel } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ImageUploadReply } from '../../../shared/contracts/channels/image-upload.ts';
import { desktopUploadFile } from '../data/files/desktop-upload-file.ts';
import { advanceRequestEpoch } from '../transport/request-epoch.ts';
import { mobileSecretsBridge } from './mobile-secrets-bridge.ts';
import { nativeWebRunPort } from './native-web-run-port.ts';
import { webCredentialPort } from './web-credential-port.ts';

const scope = {
  serverUrl: 'https://qa.example',
  userId: 'u1',
  projectId: 'p1',
  recordId: 'r1',
  environmentId: 'e1',
  expectedEnvironmentVersion: 1,
};
const bridge = {
  uploadFile: vi.fn(),
  getSession: vi.fn(),
  getServerUrl: vi.fn(),
  listWebCredentials: vi.fn(),
  startWebRun: vi.fn(),
  registerMobileSecret: vi.fn(),
  listMobileSecrets: vi.fn(),
};

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('desktopBridge', bridge);
});

test('uploads two files at a time and none for an ended session', async () => {
  const replies: ((reply: ImageUploadReply) => void)[] = [];
  bridge.uploadFile.mockImplementation(() => new Promise((resolve) => replies.push(resolve)));
  const file = new File(['x'], 'x.png', { type: 'image/png' });
  const upload = () => desktopUploadFile(file, {}, 'key').catch((error: unknown) => error);
  const uploads = [upload(), upload(), upload(), upload()];
  await vi.waitFor(() => expect(replies).toHaveLength(2));

  replies[0]?.({ status: 429, data: { messageKey: 'api.error.rateLimited' } });
  expect(await uploads[0]).toMatchObject({ response: { data: { messageKey: 'api.error.rateLimited' } } });
  await vi.waitFor(() => expect(replies).toHaveLength(3));

  advanceRequestEpoch();
  replies[1]?.({ status: 200, data: {} });
  replies[2]?.({ status: 200, data: {} });
  expect((await Promise.all(uploads.slice(1))).every(isCancel)).toBe(true);
  expect(replies).toHaveLength(3);
});

test('tells a changed session, a refusal and a broken answer of the credential vault apart', async () => {
  const refusal = { ok: false, messageKey: 'webCredentials.busy' };
  bridge.listWebCredentials
    .mockResolvedValueOnce(refusal)
    .mockResolvedValueOnce({ ok: true, fields: ['username'] });
  expect(await webCredentialPort.list(scope)).toEqual(refusal);
  await expect(webCredentialPort.list(scope)).rejects.toMatchObject({ messageKey: 'webCredentials.failed' });

  bridge.listWebCredentials.mockImplementation(async () => {
    advanceRequestEpoch();
    return { ok: true, fields: [] };
  });
  await expect(webCredentialPort.list(scope)).rejects.toMatchObject({
    messageKey: 'webCredentials.sessionChanged',
  });

  bridge.getSession.mockResolvedValue(null);
  bridge.getServerUrl.mockResolvedValue(scope.serverUrl);
  await expect(webCredentialPort.identity()).rejects.toMatchObject({
    messageKey: 'webCredentials.sessionChanged',
  });
});

test.for([
  [{ ok: false, errorCode: 'DNS_UNAVAILABLE' }, 'DNS_UNAVAILABLE'],
  [{ ok: false, errorCode: 'NEWER_CODE' }, 'START_FAILED'],
  ['nonsense', 'START_FAILED'],
] as const)('fails a web run that was answered with %j', async ([answer, code]) => {
  bridge.startWebRun.mockResolvedValue(answer);
  const request = {
    projectId: 'p1',
    recordId: 'r1',
    scriptId: 's1',
    expectedScriptVersion: 1,
    expectedScriptHash: 'a'.repeat(64),
    expectedEnvironmentVersion: 1,
    expectedRecordVersion: 0,
    captureEvidence: false,
  };
  await expect(nativeWebRunPort.start(request)).rejects.toMatchObject({ code });
});

test('a secret leaves the page once, and failures of its vault read like those of the service', async () => {
  const secrets = { serverUrl: scope.serverUrl, userId: 'u1', projectId: 'p1' };
  const saying = (messageKey: string) => ({ response: { status: 400, data: { messageKey } } });
  const request = { scope: secrets, name: 'login', value: 'hunter2' };
  const values: string[] = [];
  bridge.registerMobileSecret.mockImplementation(async ({ value }) => {
    values.push(value);
    return { ok: false, messageKey: 'desktopSecrets.duplicate' };
  });
  await expect(mobileSecretsBridge.register(request)).rejects.toMatchObject(
    saying('desktopSecrets.duplicate'),
  );
  expect(values).toEqual(['hunter2']);
  expect(request.value).toBe('');

  bridge.listMobileSecrets.mockResolvedValueOnce({ ok: true, names: Array(101).fill('login') });
  await expect(mobileSecretsBridge.list(secrets)).rejects.toMatchObject(saying('desktopSecrets.failed'));
  bridge.listMobileSecrets.mockImplementation(async () => {
    advanceRequestEpoch();
    return { ok: true, names: ['login'] };
  });
  expect(await mobileSecretsBridge.list(secrets).catch(isCancel)).toBe(true);
});
