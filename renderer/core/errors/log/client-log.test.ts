import { expect, test, vi } from 'vitest';
import { logClientError } from './log-client-error.ts';
import { redactText } from './redact-text.ts';
import { classifyDatabaseError } from './serialize-error.ts';

const token = (kind: string) => `${kind}${'A1'.repeat(8)}`;

test.for([
  ['Authorization: Bearer abc.def', 'Authorization: Bearer [REDACTED]'],
  ['set-cookie: sid=1; path=/\nnext', 'set-cookie: [REDACTED]\nnext'],
  ['GET /a?page=2&q=x#top', 'GET /a?page=%5BREDACTED%5D&q=%5BREDACTED%5D#top'],
  ['api-key = 12, Password:hunter2;', 'api-key=[REDACTED], Password=[REDACTED];'],
  ['postgres://joe:p@ss@db/app', 'postgres://[REDACTED]@db/app'],
  ['https://hooks.slack.com/services/T0/B0/x', 'https://hooks.slack.com/services/[REDACTED]'],
  [`${token('AKIA')} ${token('xoxb-')} vst_usr_${'0a'.repeat(32)}`, '[REDACTED] [REDACTED] [REDACTED]'],
  ['Ask 민아.kim@qa.example.', 'Ask [REDACTED].'],
  ['-----BEGIN RSA PRIVATE KEY-----\nMII', '[REDACTED]'],
] as const)('redacts %s', ([text, safe]) => {
  expect(redactText(text)).toBe(safe);
});

test('writes a bounded line without secrets', () => {
  const written = vi.spyOn(console, 'error').mockImplementation(() => {});
  const shared = { name: 'x' };
  const data = {
    password: null,
    items: Array.from({ length: 30 }, (_, index) => index),
    pair: [shared, shared],
    deep: { a: { b: { c: { d: 1 } } } },
    text: 'x'.repeat(10_000),
  };
  logClientError('client.test', Object.assign(new Error('typed by a user'), { status: 503 }), data);

  const record = JSON.parse(written.mock.calls[0]?.[0] as string);
  expect(record).toMatchObject({
    environment: 'unknown',
    event: 'client.test',
    data: {
      password: '[REDACTED]',
      pair: [shared, '[CIRCULAR]'],
      deep: { a: { b: { c: '[MAX_DEPTH]' } } },
      error: { name: 'Error', message: '[REDACTED]', status: 503 },
    },
  });
  expect(record.data.items).toHaveLength(20);
  expect(record.data.text).toHaveLength(2000);
  expect(Object.keys(record.data.error)).toEqual(['name', 'message', 'status']);
  written.mockRestore();
});

test('tells a transaction that ran out of time from one that failed', () => {
  const failure = (message: string) => Object.assign(new Error(message), { code: 'P2028' });
  expect(classifyDatabaseError(failure('It timed out'))).toBe('interactive_transaction_timeout');
  expect(classifyDatabaseError(failure('Refused'))).toBe('transaction_api_error');
});
