import { expect, test, vi } from 'vitest';
import type { ImageUploadRequest } from '../../../../shared/contracts/channels/image-upload.ts';
import { thumbnailUrl } from './file-references.ts';
import { uploadServerFile } from './file-uploads.ts';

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
  await expect(uploadServerFile(file)).rejects.toMatchObject({ response: refusal('quotaExceeded') });
  await uploadServerFile(file);
  await uploadServerFile(file, { projectId: 'p', purpose: 'design' });
  await expect(uploadServerFile(file)).rejects.toMatchObject({ response: restart });
  expect(keys[1]).toBe(keys[0]);
  expect(new Set(keys).size).toBe(5);
});

test('only a plain file reference has a thumbnail', () => {
  expect(thumbnailUrl('/api/file?key=a%2Fb')).toBe('/api/file?key=a%2Fb&variant=thumb');
  for (const other of ['/api/file?key=a&variant=thumb', 'https://a.example/api/file?key=a', null]) {
    expect(thumbnailUrl(other)).toBe(other);
  }
});
