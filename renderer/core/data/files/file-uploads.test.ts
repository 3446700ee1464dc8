import { expect, test, vi } from 'vitest';
import type {
  ImageUploadReply,
  ImageUploadRequest,
} from '../../../../shared/contracts/channels/image-upload.ts';
import { advanceRequestEpoch } from '../../transport/request-epoch.ts';
import { isCancelled } from '../../transport/request-failure.ts';
import { desktopUploadFile } from './desktop-upload-file.ts';
import { thumbnailUrl } from './file-references.ts';
import { setUploadHandler, uploadServerFile } from './file-uploads.ts';

setUploadHandler(desktopUploadFile);

const refusal = (name: string) => ({ status: 409, data: { messageKey: `api.error.file.${name}` } });
const restart = refusal('uploadSessionRestartRequired');
const stored = { status: 200, data: { code: 200, data: { key: 'file', url: '/api/file?key=file' } } };

test('an upload keeps its key until the file is stored or its session has ended', async () => {
  const keys: string[] = [];
  const answers = [refusal('quotaExceeded'), restart, stored, stored, restart, restart];
  vi.stubGlobal('desktopBridge', {
    uploadFile: async ({ idempotencyKey }: ImageUploadRequest) => answers[keys.push(idempotencyKey) - 1],
  });
  const file = new File(['image'], 'image.png', { type: 'image/png' });
  await expect(uploadServerFile(file)).rejects.toMatchObject(refusal('quotaExceeded'));
  await uploadServerFile(file);
  await uploadServerFile(file, { projectId: 'p', purpose: 'design' });
  await expect(uploadServerFile(file)).rejects.toMatchObject(restart);
  expect(keys[1]).toBe(keys[0]);
  expect(new Set(keys).size).toBe(5);
});

test('uploads two files at a time and none for an ended session', async () => {
  const replies: ((reply: ImageUploadReply) => void)[] = [];
  const uploadFile = () => new Promise<ImageUploadReply>((resolve) => replies.push(resolve));
  vi.stubGlobal('desktopBridge', { uploadFile });
  const file = new File(['x'], 'x.png', { type: 'image/png' });
  const upload = () => desktopUploadFile(file, {}, 'key').catch((error: unknown) => error);
  const uploads = [upload(), upload(), upload(), upload()];
  await vi.waitFor(() => expect(replies).toHaveLength(2));

  replies[0]?.({ status: 429, data: { messageKey: 'api.error.rateLimited' } });
  expect(await uploads[0]).toMatchObject({ data: { messageKey: 'api.error.rateLimited' } });
  await vi.waitFor(() => expect(replies).toHaveLength(3));

  advanceRequestEpoch();
  replies[1]?.({ status: 200, data: {} });
  replies[2]?.({ status: 200, data: {} });
  expect((await Promise.all(uploads.slice(1))).every(isCancelled)).toBe(true);
  expect(replies).toHaveLength(3);
});

test('only a plain file reference has a thumbnail', () => {
  expect(thumbnailUrl('/api/file?key=a%2Fb')).toBe('/api/file?key=a%2Fb&variant=thumb');
  for (const other of ['/api/file?key=a&variant=thumb', 'https://a.example/api/file?key=a', null]) {
    expect(thumbnailUrl(other)).toBe(other);
  }
});
