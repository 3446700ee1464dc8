import type { ProjectBilling } from '../../../core/data/billing/billing-records.ts';
import type { BillingCopy } from './copy/billing-copy.ts';
import type { BillingFormatters } from './copy/billing-formatters.ts';

/** The props that the cards of the panel share. */
export type BillingCardProps = {
  billing: ProjectBilling;
  copy: BillingCopy;
  format: BillingFormatters;
  projectId: string;
  canCheckout: boolean;
};
