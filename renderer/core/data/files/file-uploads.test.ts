import { AxiosError, AxiosHeaders } from 'axios';
import { afterEach, expect, test } from 'vitest';
import { thumbnailUrl } from './file-references.ts';
import { setUploadHandler, uploadServerFile } from './file-uploads.ts';

afterEach(() => setUploadHandler(undefined));

const refusal = (messageKey: string) => {
  const config = { headers: new AxiosHeaders() };
  const response = { status: 409, statusText: '', headers: {}, data: { messageKey }, config };
  return new AxiosError(messageKey, undefined, config, undefined, response);
};
const restart = refusal('api.error.file.uploadSessionRestartRequired');

test('an upload keeps its key until the file is stored or its session has ended', async () => {
  const keys: string[] = [];
  const answers = [refusal('api.error.file.quotaExceeded'), restart, undefined, undefined, restart, restart];
  setUploadHandler(async (_file, _options, key) => {
    const failure = answers[keys.push(key) - 1];
    if (failure) throw failure;
    return { code: 200, data: { key: 'file', url: '/api/file?key=file' } };
  });
  const file = new File(['image'], 'image.png', { type: 'image/png' });
  await expect(uploadServerFile(file)).rejects.toThrow('quotaExceeded');
  await uploadServerFile(file);
  await uploadServerFile(file, { projectId: 'p', purpose: 'design' });
  await expect(uploadServerFile(file)).rejects.toThrow('uploadSessionRestartRequired');
  expect(keys[1]).toBe(keys[0]);
  expect(new Set(keys).size).toBe(5);
});

test('only a plain file reference has a thumbnail', () => {
  expect(thumbnailUrl('/api/file?key=a%2Fb')).toBe('/api/file?key=a%2Fb&variant=thumb');
  for (const other of ['/api/file?key=a&variant=thumb', 'https://a.example/api/file?key=a', null]) {
    expect(thumbnailUrl(other)).toBe(other);
  }
});
