import type { Language } from '../../../shared/contracts/primitives.ts';

/** Writes when something happened; a moment that can't be read shows as missing. */
export const formatMoment = (language: Language, moment: string) =>
  format(language, moment, { dateStyle: 'medium', timeStyle: 'short' });

/** Without the year, for what is read soon after. */
export const formatShortMoment = (language: Language, moment: string) =>
  format(language, moment, { month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' });

/** In figures alone, for lists whose dates are compared. */
export const formatMomentInFigures = (language: Language, moment: string) =>
  format(language, moment, {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  });

export const formatTimeOfDay = (language: Language, moment: string) =>
  format(language, moment, { timeStyle: 'medium' });

function format(language: Language, moment: string, style: Intl.DateTimeFormatOptions): string {
  const date = new Date(moment);
  return Number.isNaN(date.getTime()) ? '—' : new Intl.DateTimeFormat(language, style).format(date);
}
