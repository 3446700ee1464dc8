import { useQueries } from '@tanstack/react-query';
import { z } from 'zod';
import { readStored, writeStored } from '../session/page-storage.ts';
import { getDesktopBridge } from '../transport/get-desktop-bridge.ts';
import { strictMilestoneDateSchema } from './milestones/milestone-dates.ts';
import { publicHolidaysKey } from './query-keys.ts';

/** Names of the holidays of each day that has any. */
export const holidayCalendarSchema = z.record(
  strictMilestoneDateSchema,
  z.array(z.string().trim().min(1).max(120)).min(1).max(8),
);
export type HolidayCalendar = z.infer<typeof holidayCalendarSchema>;

const dayMs = 24 * 60 * 60 * 1000;

const cacheEntrySchema = z.object({ fetchedAt: z.number(), calendar: holidayCalendarSchema });

/** Client of the public data service that answers `/<year>.json`. It is asked straight from the page. */
export class HolidayApi {
  readonly #findOrigin: () => Promise<string>;

  constructor(findOrigin: () => Promise<string>) {
    this.#findOrigin = findOrigin;
  }

  /** The South Korean public holidays of a year, read from page storage for a day after each fetch. */
  async fetchKoreanHolidays(year: number, signal?: AbortSignal): Promise<HolidayCalendar> {
    if (!Number.isInteger(year) || year < 1900 || year > 2200) throw new Error('Invalid holiday year');
    const cached = readCache(year);
    if (cached) return cached;
    const limit = AbortSignal.timeout(10_000);
    const reply = await fetch(new URL(`/${year}.json`, await this.#findOrigin()), {
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
    });
    if (!reply.ok) throw new Error('Holiday data unavailable');
    const calendar = holidayCalendarSchema.parse(await reply.json());
    if (!isOfYear(calendar, year)) throw new Error('Holiday data unavailable for requested year');
    writeCache(year, calendar);
    return calendar;
  }
}

const cacheKey = (year: number) => `vostrel-public-holidays-KR-${year}-v1`;

function readCache(year: number): HolidayCalendar | undefined {
  try {
    const entry = cacheEntrySchema.parse(JSON.parse(readStored(cacheKey(year)) ?? 'null'));
    const age = Date.now() - entry.fetchedAt;
    // A clock that was set back makes the age negative.
    if (age >= 0 && age < dayMs && isOfYear(entry.calendar, year)) return entry.calendar;
  } catch {
    // Unreadable storage is no cache.
  }
}

function writeCache(year: number, calendar: HolidayCalendar): void {
  writeStored(cacheKey(year), JSON.stringify({ fetchedAt: Date.now(), calendar }));
}

function isOfYear(calendar: HolidayCalendar, year: number): boolean {
  const days = Object.keys(calendar);
  return days.length >= 1 && days.length <= 366 && days.every((day) => day.startsWith(`${year}-`));
}

/** A build that names no data service of its own asks the server that the user is signed in to. */
const holidayApi = new HolidayApi(
  async () => import.meta.env.VITE_PUBLIC_HOLIDAYS_ORIGIN ?? (await getDesktopBridge().getServerUrl()),
);

/** One query for each year; a calendar that spans New Year asks for two. */
export function usePublicHolidays(years: readonly number[]) {
  return useQueries({
    queries: years.map((year) => ({
      queryKey: publicHolidaysKey(year),
      queryFn: ({ signal }: { signal: AbortSignal }) => holidayApi.fetchKoreanHolidays(year, signal),
      staleTime: dayMs,
      gcTime: dayMs,
      retry: 1,
    })),
  });
}

/** The local calendar day, as holidays and calendar cells are keyed; a date that can't be read shows as missing. */
export function formatLocalDate(date: Date): string {
  if (Number.isNaN(date.getTime())) return '—';
  const month = String(date.getMonth() + 1).padStart(2, '0');
  const day = String(date.getDate()).padStart(2, '0');
  return `${date.getFullYear()}-${month}-${day}`;
}
