/*
 * Draws one calendar day as two siblings in the same grid column: a button that takes the caller's
 * handlers, and a heading with the number and holidays.
 */
import type { ComponentProps } from 'react';
import { formatLocalDate } from '../../core/data/public-holidays.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/**
 * The caller's button props are spread first, so type, class, style and label set here win over
 * them.
 */
type Props = ComponentProps<'button'> & {
  date: Date;
  column: number;
  /** Of the month before or after the shown one. */
  isOutside: boolean;
  isSelected: boolean;
  /**
   * Leave it undefined on ordinary days, since even an empty list marks the heading. Names serve
   * as keys and must differ.
   */
  holidays?: string[];
};

/** A day's number and holidays, over the button from which a milestone can be drawn. */
export function CalendarDay({ date, column, isOutside, isSelected, holidays, ...button }: Props) {
  const { t } = useTranslation();
  const day = formatLocalDate(date);
  // Comparing formatted days ignores the time of day.
  const isToday = day === formatLocalDate(new Date());
  return (
    <>
      <button
        {...button}
        type="button"
        className="vostrel-milestone-calendar__day"
        style={{ gridColumn: column }}
        data-outside={isOutside || undefined}
        data-selected={isSelected || undefined}
        aria-label={`${day} · ${t('milestones.create')}`}
      />
      <div
        className="vostrel-milestone-calendar__day-heading"
        style={{ gridColumn: column }}
        data-outside={isOutside || undefined}
        data-holiday={holidays && true}
      >
        <span className="vostrel-milestone-calendar__date" aria-current={isToday ? 'date' : undefined}>
          {date.getDate()}
        </span>
        {holidays?.map((name) => (
          <span key={name} className="vostrel-milestone-calendar__holiday" title={name}>
            {name}
          </span>
        ))}
      </div>
    </>
  );
}
