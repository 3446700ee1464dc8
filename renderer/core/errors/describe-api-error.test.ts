import { expect, test } from 'vitest';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { loadCatalog } from '../language/dictionaries.ts';
import { RequestFailure } from '../transport/request-failure.ts';
import { describeApiError } from './describe-api-error.ts';

const failure = (data: unknown) => new RequestFailure('refused', { status: 409, data });

const texts = { offline: catalogs['api.error.networkOffline'], other: catalogs['api.error.default'] };

test('speaks Korean until the chosen language has arrived', async () => {
  const offline = failure({ messageKey: 'api.error.networkOffline' });
  expect(describeApiError(offline, 'en').message).toBe(texts.offline.ko);
  await loadCatalog('en');
  expect(describeApiError(offline, 'en').message).toBe(texts.offline.en);
});

test.for([
  ['no reply', new Error('net::ERR_FAILED'), texts.other.ko],
  ['a text of the service without a key', failure({ message: 'Row locked' }), texts.other.ko],
  ['an unknown key with a text', failure({ messageKey: 'api.error.new', message: '새 오류' }), '새 오류'],
  [
    'an unknown key alone',
    failure({ messageKey: 'api.error.new' }),
    '요청을 처리하는 중 문제가 발생했습니다.',
  ],
  ['a name that every object has', failure({ messageKey: 'toString', message: '새 오류' }), '새 오류'],
  ['a body that is no object', failure('<html>'), texts.other.ko],
] as const)('describes %s', ([, error, message]) => {
  expect(describeApiError(error, 'ko')).toEqual({ title: catalogs['common.error'].ko, message });
});
