import { expect, test } from 'vitest';
import { localAttempt } from '../outbox/outbox-records.fixture.ts';
import { acceptReservation } from './accept-reservation.ts';
import { screenshotOf } from './artifact-queue.fixture.ts';

const { request, runId } = screenshotOf(localAttempt());
const objectKey = `projects/prj_1/runs/run_1/attempts/a1/screenshot/${'0'.repeat(36)}.png`;
const fields = {
  key: objectKey,
  'Content-Type': 'image/png',
  success_action_status: '204',
  'x-amz-checksum-algorithm': 'SHA256',
  'x-amz-checksum-sha256': request.checksumSha256,
  'x-amz-meta-upload-id': 'up_1',
};
const form = { url: 'https://files.example.com/bucket', fields };
const reply = {
  uploadId: 'up_1',
  objectKey,
  expiresAt: '2999-01-01T00:00:00.000Z',
  completed: false,
  upload: form,
};

test('a screenshot may lie in a folder of the bucket', () => {
  const inFolder = { ...reply, upload: { ...form, fields: { ...fields, key: `eu-1/live/${objectKey}` } } };
  expect(acceptReservation(inFolder, request, runId)).toEqual(inFolder);
});

test.each([
  ['the place of another run', { objectKey: objectKey.replace('run_1', 'run_2') }],
  ['no way to bring it', { upload: null }],
  ['a picture that is there and awaited', { completed: true }],
  ['an address on this computer', { upload: { ...form, url: 'https://127.0.0.1/bucket' } }],
  ['an address of the local network', { upload: { ...form, url: 'https://files.internal/bucket' } }],
  ['an open connection', { upload: { ...form, url: 'http://files.example.com/bucket' } }],
  ['another key', { upload: { ...form, fields: { ...fields, key: `../${objectKey}` } } }],
  ['another answer', { upload: { ...form, fields: { ...fields, success_action_status: '200' } } }],
  ['another picture', { upload: { ...form, fields: { ...fields, 'x-amz-checksum-sha256': '' } } }],
])('refuses %s', (_, part) => {
  expect(() => acceptReservation({ ...reply, ...part }, request, runId)).toThrow('PROTOCOL_UNSUPPORTED');
});

test('tells a place that is kept no longer from a wrong one', () => {
  const late = { ...reply, expiresAt: '2020-01-01T00:00:00.000Z' };
  expect(() => acceptReservation(late, request, runId)).toThrow('RESERVATION_EXPIRED');
});
