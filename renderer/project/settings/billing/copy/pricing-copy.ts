import { copyByLanguage } from './copy-by-language.ts';
import pricing from './pricing.json' with { type: 'json' };

/** What the cards of the plans say. */
export const PRICING_COPY = copyByLanguage(pricing);
export type PricingCopy = (typeof PRICING_COPY)['ko'];
