/**
 * The two billing cycles that plan prices can be shown for.
 */
export type BillingCycle = 'monthly' | 'annual';
