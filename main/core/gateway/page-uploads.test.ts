import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { certificateIn } from '../../../dev/service/object-store/certificate.ts';
import { objectStoreHost, trustCertificate } from '../../../dev/service/trust.ts';
import type { ImageUploadRequest } from '../../../shared/contracts/channels/image-upload.ts';
import { answer, inMinutes, openSession } from '../auth/signed-in.fixture.ts';
import { openTemporaryFolder } from '../storage/temporary-folder.fixture.ts';

const upload: ImageUploadRequest = {
  bytes: new TextEncoder().encode('a picture'),
  contentType: 'image/png',
  idempotencyKey: '5f0c8e0a-8a3f-4c43-9f3e-6f5f0d0c2b11',
};
const file = { key: 'k1', url: '/api/file?key=k1' };

/** The session with a server that opens uploads to `url`. */
async function openUploads(url = 'https://files.example/upload') {
  const session = await openSession();
  const pending = {
    status: 'PENDING',
    uploadId: 'up1',
    url,
    fields: { policy: 'p' },
    expiresAt: inMinutes(5),
  };
  const openWith = (data: object) => {
    session.server.routes['POST /api/file/upload-sessions'] = (_call, response) =>
      answer(response, 201, data);
  };
  openWith(pending);
  session.server.routes['POST /api/file/upload-sessions/up1/complete'] = (_call, response) =>
    answer(response, 200, file);
  return { ...session, pending, openWith };
}

test('an image goes to the object store, and the server confirms it', async () => {
  using folder = openTemporaryFolder();
  const certificate = certificateIn(folder.folder.path, objectStoreHost);
  trustCertificate(certificate.cert);
  const forms: string[] = [];
  const objectStore = createServer(certificate, async (request, response) => {
    forms.push(await text(request));
    response.writeHead(forms.length === 1 ? 204 : 500).end();
  });
  await once(objectStore.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    objectStore.close();
    objectStore.closeAllConnections();
  });

  const { port } = objectStore.address() as AddressInfo;
  const { auth, server } = await openUploads(`https://${objectStoreHost}:${port}/upload`);
  expect(await auth.uploadFile(upload)).toEqual({ status: 200, data: { code: 200, data: file } });
  expect(JSON.parse(server.calls[0]?.body ?? '')).toEqual({
    contentType: 'image/png',
    idempotencyKey: upload.idempotencyKey,
    size: 9,
    checksumSha256: 'krL6WAKJWDF+QIvYTs+nD17jWxIZkdvCMsSdFmNTcIs=',
  });
  expect(forms[0]).toMatch(
    /name="policy"\r\n\r\np\r\n[\s\S]*name="file"; filename="upload"[\s\S]*\r\n\r\na picture\r\n/,
  );

  expect(await auth.uploadFile(upload)).toMatchObject({ status: 502 });
});

test('what the server has already is not sent again, and its refusals reach the page', async () => {
  const { auth, server, openWith } = await openUploads();
  openWith({ status: 'READY', file });
  expect(await auth.uploadFile(upload)).toEqual({ status: 200, data: { code: 200, data: file } });
  server.routes['POST /api/file/upload-sessions'] = (_call, response) => answer(response, 413, 'quota');
  expect(await auth.uploadFile(upload)).toEqual({ status: 413, data: { code: 413, data: 'quota' } });
});

test('an image never leaves for an unsafe place', async () => {
  const { auth, pending, openWith } = await openUploads();
  const urls = [
    'http://files.example',
    'https://10.0.0.1',
    'https://[::1]',
    'https://intranet',
    'https://nas.LOCAL',
    'https://nas.local.',
  ];
  const unsafe: object[] = [...urls, 'https://me@files.example', 'https://files.example#a'].map((url) => ({
    url,
  }));
  unsafe.push({ fields: { File: 'x' } }, { expiresAt: inMinutes(-1) }, { uploadId: '../complete' });
  for (const change of unsafe) {
    openWith({ ...pending, ...change });
    expect(await auth.uploadFile(upload), JSON.stringify(change)).toEqual({
      status: 502,
      data: { code: 502, data: null, messageKey: 'api.error.file.desktopUploadFailed' },
    });
  }
});

test('refuses what is no image, a fifth upload at a time and whoever has left', async () => {
  const { auth, server } = await openUploads();
  const invalid = [{ bytes: new Uint8Array() }, { contentType: 'image/svg+xml' }, { purpose: 'design' }];
  for (const change of invalid) {
    const refused = await auth.uploadFile({ ...upload, ...change } as ImageUploadRequest);
    expect(refused).toMatchObject({ status: 400, data: { messageKey: 'api.error.file.uploadInputInvalid' } });
  }

  server.routes['POST /api/file/upload-sessions'] = () => {};
  const running = Promise.all([1, 2, 3, 4].map(() => auth.uploadFile(upload)));
  expect(await auth.uploadFile(upload)).toMatchObject({ status: 429 });
  await auth.logout();
  expect((await running).map(({ status }) => status)).toEqual([401, 401, 401, 401]);
});
