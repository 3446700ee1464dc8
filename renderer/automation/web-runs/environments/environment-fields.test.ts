import { expect, test } from 'vitest';
import { environmentConfigOf, WebEnvironmentFormSchema } from './environment-fields.ts';

const base = 'https://shop.example';
const further = (count: number) =>
  Array.from({ length: count }, (_, index) => `https://s${index}.example`).join(' ');
const fields = (baseUrl: string, origins = '') => ({
  ...{ name: ' Shop ', kind: 'STAGING' as const, baseUrl, origins },
});

test.for<[string, string, string[]]>([
  [` ${base} `, '', []],
  [base, further(19), []],
  [base, further(20), ['origins']],
  [`${base}/`, 'https://pay.example/', []],
  [`${base}/cart`, '', ['baseUrl']],
  ['ftp://shop.example', '', ['baseUrl']],
  [base, 'https://user:word@pay.example', ['origins']],
])('%s with "%s" is faulty at %j', ([baseUrl, origins, faults]) => {
  const { error } = WebEnvironmentFormSchema.safeParse(fields(baseUrl, origins));
  expect(error?.issues.flatMap(({ path }) => path) ?? []).toEqual(faults);
});

test('each origin is kept once, however they are parted', () => {
  const origins = `https://a.example\thttps://b.example\n${base}/ https://a.example`;
  expect(environmentConfigOf(fields(base, origins)).allowedOrigins).toEqual([
    ...[base, 'https://a.example', 'https://b.example'],
  ]);
});
