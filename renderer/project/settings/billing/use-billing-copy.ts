import { useMemo } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { BILLING_COPY } from './copy/billing-copy.ts';
import { billingFormatters } from './copy/billing-formatters.ts';

/** The panel's texts and ways to write money and dates, in the language of the page. */
export function useBillingCopy() {
  const { language } = useTranslation();
  return useMemo(() => ({ copy: BILLING_COPY[language], format: billingFormatters(language) }), [language]);
}
