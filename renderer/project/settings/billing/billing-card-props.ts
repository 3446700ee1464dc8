import type { ProjectBilling } from '../../../core/data/billing/billing-records.ts';
import type { BillingCopy } from './copy/billing-copy.ts';
import type { BillingFormatters } from './copy/billing-formatters.ts';

/** What the cards of the panel are shown by. */
export type BillingCardProps = {
  billing: ProjectBilling;
  copy: BillingCopy;
  format: BillingFormatters;
  projectId: string;
  canCheckout: boolean;
};
