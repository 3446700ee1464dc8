/*
 * Answers a path such as /2025.json with the holidays of that year, as a map from date to names.
 * Each day is looked up in a table of fixed solar dates and, through the platform's Korean lunar
 * calendar, in a table of lunar dates.
 */
import { refuse } from '../core/refusal.ts';
import { get, Plain, type Route } from '../core/routes.ts';

const solar: Record<string, string> = {
  '01-01': '신정',
  '03-01': '삼일절',
  '05-05': '어린이날',
  '06-06': '현충일',
  '08-15': '광복절',
  '10-03': '개천절',
  '10-09': '한글날',
  '12-25': '기독탄신일',
};

/** Month and day of the Korean lunar calendar. */
const lunar: Record<string, string> = { '1-1': '설날', '4-8': '부처님 오신 날', '8-15': '추석' };
/**
 * These must be spelled as in the lunar table, since they are compared with its values.
 */
const feasts = ['설날', '추석'];

const lunarCalendar = new Intl.DateTimeFormat('en-u-ca-dangi', {
  month: 'numeric',
  day: 'numeric',
  timeZone: 'UTC',
});
/**
 * Steps of this length hit each date once because the days are counted in UTC, which has no clock
 * changes.
 */
const day = 86_400_000;

/** Public holidays of a year for pages, which ask for them without the main process. */
export const holidayRoutes: Route[] = [
  get('/:calendar', { caller: 'anyone' }, ({ params }) => {
    const year = /^(\d{4})\.json$/.exec(params.calendar)?.[1] ?? refuse(404, 'api.error.notFound');
    const headers = { 'content-type': 'application/json', 'access-control-allow-origin': '*' };
    return new Plain(JSON.stringify(holidaysOf(Number(year))), headers);
  }),
];

function holidaysOf(year: number): Record<string, string[]> {
  const holidays: Record<string, string[]> = {};
  for (let moment = Date.UTC(year, 0, 1); moment < Date.UTC(year + 1, 0, 1); moment += day) {
    const date = new Date(moment).toISOString().slice(0, 10);
    // The days just before and after a feast are holidays too: in 2025 설날 fell on January 29, so
    // January 28 and 30 get "설날 연휴".
    const lunarFeast = feasts.find((feast) =>
      [-day, day].some((shift) => lunarName(moment + shift) === feast),
    );
    // Several names can meet on one date: 2025-05-05 gets both 어린이날 and 부처님 오신 날.
    const names = [solar[date.slice(5)], lunarName(moment), lunarFeast && `${lunarFeast} 연휴`];
    const given = names.filter((name) => name !== undefined);
    if (given.length > 0) holidays[date] = given;
  }
  return holidays;
}

/**
 * The key has no leading zeros, unlike the solar one: "8-15" here, "08-15" there.
 */
function lunarName(moment: number): string | undefined {
  const parts = lunarCalendar.formatToParts(moment);
  const number = (type: string) => parts.find((part) => part.type === type)?.value;
  return lunar[`${number('month')}-${number('day')}`];
}
