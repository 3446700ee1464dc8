/*
 * Shows six weeks around a chosen month, with milestones as bars over the days and the undated
 * ones listed below. The month is the state from which the dates, the holiday years and the bars
 * are worked out on each render. Days are compared as YYYY-MM-DD strings, whose text order is also
 * their date order. Dragging over days ends in onSelectDates, and pressing a bar in onOpen.
 */
import { Text } from '@mantine/core';
import { useState } from 'react';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { formatLocalDate, type HolidayCalendar, usePublicHolidays } from '../../core/data/public-holidays.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { CalendarDay } from './calendar-day.tsx';
import { daysShownOf, lastDayOf, monthFrom } from './calendar-month.ts';
import { CalendarToolbar } from './calendar-toolbar.tsx';
import { HolidayStatus } from './holiday-status.tsx';
import './milestone-calendar.css';
import { MilestoneBar } from './milestone-bar.tsx';
import { layoutMilestoneWeeks, periodOf } from './milestone-weeks.ts';
import { UndatedMilestones } from './undated-milestones.tsx';
import { useDayFocus } from './use-day-focus.ts';
import { type DayRange, useDaySelection } from './use-day-selection.ts';

type Props = {
  milestones: Milestone[];
  onOpen: (milestoneId: string) => void;
  /** Without it no days can be selected. */
  onSelectDates?: (range: DayRange) => void;
};

/** A month with its milestones as bars across their days. */
export function MilestoneCalendar({ milestones, onOpen, onSelectDates }: Props) {
  const { t, language } = useTranslation();
  // Must be the first of a month: daysShownOf reads the weekday of this date to find the first
  // column, and firstDay below is this date written out.
  const [month, setMonth] = useState(() => monthFrom(new Date(), 0));
  const [hoveredId, setHoveredId] = useState<string>();
  // dates and days share their indexes, so week 2, counted from 0, covers entries 14 to 20 in
  // both.
  const dates = daysShownOf(month);
  const days = dates.map(formatLocalDate);
  const [firstDay, lastDay] = [formatLocalDate(month), lastDayOf(month)];

  // The grid can touch two years. January 2026 begins on a Thursday, so its grid starts on 28
  // December 2025 and needs the holidays of both.
  const holidayYears = usePublicHolidays([...new Set(dates.map((date) => date.getFullYear()))]);
  // Object.assign skips undefined, so a year that has no data yet simply adds no holidays.
  const holidays: HolidayCalendar = Object.assign({}, ...holidayYears.map((year) => year.data));
  const { selected, dayHandlers } = useDaySelection(onSelectDates);
  const today = formatLocalDate(new Date());
  // The tab stop to fall back on when the day focused last is not in the grid. The first of the
  // month is always in it, today is not.
  const focusHandlers = useDayFocus(days, days.includes(today) ? today : firstDay);

  const weekday = new Intl.DateTimeFormat(language, { weekday: 'short' });
  // Counts the month itself, not the whole grid. For March 2026 the grid runs to 11 April, so a
  // milestone from 2 to 5 April has a bar while the month still counts as empty.
  const isMonthEmpty = !milestones.some((milestone) => {
    const period = periodOf(milestone);
    return period && period.start <= lastDay && period.end >= firstDay;
  });

  // Two lanes give the rows "auto 24px 24px minmax(8px, 1fr)", which MilestoneBar relies on for
  // its row. In the first week no bar is a repeat, even if it began earlier, since no week above
  // it offers the milestone to the keyboard.
  return (
    <div className="vostrel-milestone-calendar">
      <CalendarToolbar month={month} onChange={setMonth} />
      <div className="vostrel-milestone-calendar__grid" data-days data-dragging={selected && true}>
        <div className="vostrel-milestone-calendar__weekdays">
          {dates.slice(0, 7).map((date) => (
            <span key={date.getDay()}>{weekday.format(date)}</span>
          ))}
        </div>
        {layoutMilestoneWeeks(days, milestones).map(({ segments, laneCount }, week) => (
          <div
            key={days[week * 7]}
            className="vostrel-milestone-calendar__week"
            style={{ gridTemplateRows: `auto ${'24px '.repeat(laneCount)}minmax(8px, 1fr)` }}
          >
            {dates.slice(week * 7, week * 7 + 7).map((date, index) => {
              // Gives the same string as days at this position, which the focus handlers look up.
              // They and the drag handlers set different props, so spreading both onto one day
              // loses none.
              const day = formatLocalDate(date);
              return (
                <CalendarDay
                  key={day}
                  date={date}
                  column={index + 1}
                  isOutside={day < firstDay || day > lastDay}
                  isSelected={!!selected && day >= selected.startDate && day <= selected.endDate}
                  holidays={holidays[day]}
                  disabled={!onSelectDates}
                  {...focusHandlers(day)}
                  {...dayHandlers(day)}
                />
              );
            })}
            {segments.map((segment) => (
              <MilestoneBar
                key={segment.milestone.id}
                segment={segment}
                isRepeated={week > 0 && segment.continuesBefore}
                isHovered={segment.milestone.id === hoveredId}
                onHover={setHoveredId}
                onOpen={onOpen}
              />
            ))}
          </div>
        ))}
      </div>
      <HolidayStatus years={holidayYears} />
      {isMonthEmpty && (
        <Text size="sm" c="dimmed">
          {t('desktopDashboard.emptyMonth')}
        </Text>
      )}
      <UndatedMilestones
        milestones={milestones.filter((milestone) => !periodOf(milestone))}
        onOpen={onOpen}
      />
    </div>
  );
}
