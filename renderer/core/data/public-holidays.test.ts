import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { HolidayApi } from './public-holidays.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
const holidays = new HolidayApi(async () => service.origin);
afterAll(() => service.stop());
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

const hour = 3_600_000;

test('a year is asked for once a day, whatever happens to the clock', async () => {
  const now = Date.now();
  vi.useFakeTimers({ toFake: ['Date'], now });
  const asked = async (at: number) => {
    vi.setSystemTime(at);
    const before = control.requests('GET /2026.json').length;
    expect(await holidays.fetchKoreanHolidays(2026)).toMatchObject({ '2026-03-01': ['삼일절'] });
    return control.requests('GET /2026.json').length - before;
  };
  expect(await asked(now)).toBe(1);
  expect(await asked(now + 23 * hour)).toBe(0);
  expect(await asked(now + 25 * hour)).toBe(1);
  expect(await asked(now)).toBe(1);
});

test.each([
  ['another year', { '2025-03-01': ['삼일절'] }],
  ['no day at all', {}],
  ['a day that no calendar has', { '2027-02-30': ['?'] }],
  ['too many names', { '2027-03-01': Array(9).fill('?') }],
])('a reply with %s is refused and not kept', async (_name, reply) => {
  const end = control.answer('GET /2027.json', JSON.stringify(reply), { type: 'application/json' });
  await expect(holidays.fetchKoreanHolidays(2027)).rejects.toThrow();
  end();
  expect(await holidays.fetchKoreanHolidays(2027)).toHaveProperty('2027-03-01');
});
