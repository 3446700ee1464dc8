import { copyByLanguage } from './copy-by-language.ts';
import creditLedger from './credit-ledger.json' with { type: 'json' };
import credits from './credits.json' with { type: 'json' };
import panel from './panel.json' with { type: 'json' };
import paymentHistory from './payment-history.json' with { type: 'json' };
import paymentMethod from './payment-method.json' with { type: 'json' };
import subscription from './subscription.json' with { type: 'json' };

/** The panel's own texts, which are loaded together with it. */
export const BILLING_COPY = copyByLanguage({
  ...panel,
  ...subscription,
  ...paymentMethod,
  ...credits,
  ...paymentHistory,
  ...creditLedger,
});
export type BillingCopy = (typeof BILLING_COPY)['ko'];

/** The label of a code; empty for a code that this version doesn't know. */
export const labelOf = (labels: Readonly<Record<string, string>>, code: string): string =>
  Object.hasOwn(labels, code) ? (labels[code] ?? '') : '';
