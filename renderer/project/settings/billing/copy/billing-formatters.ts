/*
 * Builds the panel's money and date formatters for one language, with a dash for a moment that is
 * missing.
 */
import type { Language } from '../../../../../shared/contracts/primitives.ts';

type Moment = string | null | undefined;

export function billingFormatters(language: Language) {
  const won = new Intl.NumberFormat(language, {
    style: 'currency',
    currency: 'KRW',
    maximumFractionDigits: 0,
  });
  return {
    money: (amount: number) => won.format(amount),
    // Without the check, null would be read as the start of 1970.
    date: (moment: Moment) => (moment ? new Date(moment).toLocaleDateString(language) : '-'),
    dateTime: (moment: Moment) => (moment ? new Date(moment).toLocaleString(language) : '-'),
  };
}
export type BillingFormatters = ReturnType<typeof billingFormatters>;
