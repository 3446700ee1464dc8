export type BillingPanelProps = {
  projectId: string;
  isProjectOwner: boolean;
  /** The full comparison of the plans. */
  pricingUrl: string;
  /** Where payments are made instead of here. */
  webBillingUrl?: string;
};
