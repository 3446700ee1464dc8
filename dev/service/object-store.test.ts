/*
 * Takes files through an upload session: reserve it with size and checksum, post the form to the
 * address received, then complete it. The tests share one service and one picture but reserve
 * under different keys, so their sessions do not meet. The first follows a picture into a design
 * and back, the second sends bytes that do not match the announcement.
 */
import { createHash, randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from './service.ts';
import { trustCertificate } from './trust.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
  trustCertificate(service.certificate.cert);
});
afterAll(() => service.stop());

/**
 * The signature's 8 bytes and 600,000 of filler make 600,008 bytes.
 */
const picture = Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), Buffer.alloc(600_000, 7)]);
const checksumSha256 = createHash('sha256').update(picture).digest('base64');

const reserve = (idempotencyKey: string) =>
  service.control.as('haruto', 'POST', '/api/file/upload-sessions', {
    contentType: 'image/png',
    size: picture.length,
    checksumSha256,
    idempotencyKey,
    projectId: 'prj_dalmuri',
    purpose: 'design',
  });

async function post(url: string, fields: Record<string, string>, bytes: Buffer) {
  const form = new FormData();
  // The fields of the reservation go in ahead of the file, the order that S3-style form uploads
  // expect.
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  form.append('file', new Blob([new Uint8Array(bytes)]), 'upload');
  return (await fetch(url, { method: 'POST', body: form, redirect: 'error' })).status;
}

test('a picture goes over https into a design and comes back', async () => {
  const key = randomUUID();
  const { data } = await reserve(key);
  expect(new URL(data.url)).toMatchObject({ protocol: 'https:', hostname: 'files.vostrel.test' });
  const complete = () =>
    service.control.as('haruto', 'POST', `/api/file/upload-sessions/${data.uploadId}/complete`);
  // Completing too early is refused but does not spoil the session, which is completed after the
  // upload.
  expect((await complete()).messageKey).toBe('api.error.file.uploadIncomplete');
  expect(await post(data.url, data.fields, picture)).toBe(204);
  const file = (await complete()).data;
  // Repeating the reservation now returns the finished file in place of an upload address.
  expect((await reserve(key)).data).toEqual({ status: 'READY', file });

  const design = await service.control.as('haruto', 'POST', '/api/designs', {
    projectId: 'prj_dalmuri',
    title: 'Upload',
    description: null,
    tagIds: [],
    imageKey: file.key,
    imageUrl: file.url,
    idempotencyKey: randomUUID(),
  });
  const { url } = (
    await service.control.as('emma', 'GET', `${design.data.imageUrl}&delivery=url&variant=thumb`)
  ).data;
  // The thumbnail asked for here comes back as the very bytes that were uploaded.
  expect(Buffer.from(await (await fetch(url)).arrayBuffer()).equals(picture)).toBe(true);
  const removal = await service.control.as('haruto', 'DELETE', file.url);
  // The design created above uses the file, so it cannot be deleted.
  expect(removal.messageKey).toBe('api.error.file.inUse');

  // The address that just worked is refused 11 minutes later.
  service.control.advance(11 * 60_000);
  expect((await fetch(url)).status).toBe(403);
});

test('bytes other than the announced ones are refused', async () => {
  const { data } = await reserve(randomUUID());
  // One byte short, 600,007 instead of 600,008, is refused during the upload, and so is a changed
  // `key` field.
  expect(await post(data.url, data.fields, picture.subarray(1))).toBe(400);
  expect(await post(data.url, { ...data.fields, key: 'elsewhere' }, picture)).toBe(400);
  // Zeros of the right length pass the upload, as size and fields agree. The checksum gives them
  // away on completion.
  expect(await post(data.url, data.fields, Buffer.alloc(picture.length))).toBe(204);
  const path = `/api/file/upload-sessions/${data.uploadId}/complete`;
  const reply = await service.control.as('haruto', 'POST', path);
  expect(reply.messageKey).toBe('api.error.file.uploadVerification.integrityMismatch');
});
