import { beforeEach, expect, test, vi } from 'vitest';
import { advanceRequestEpoch } from '../../transport/request-epoch.ts';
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
  getSession: vi.fn(),
  getServerUrl: vi.fn(),
  listWebCredentials: vi.fn(),
  startWebRun: vi.fn(),
};

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('desktopBridge', bridge);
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
