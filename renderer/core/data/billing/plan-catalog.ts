export const PLAN_CODES = ['FREE', 'TEAM', 'ENTERPRISE'] as const;
export type PlanCode = (typeof PLAN_CODES)[number];

type PlanFeature = { supported: boolean; value?: string };

/**
 * Each feature's value on Free, Pro and Enterprise: false where the plan lacks it, true where there is no value to
 * name.
 */
const featureValues = {
  manualTestCases: ['unlimited', 'unlimited', 'unlimited'],
  figmaPlugin: ['included', 'included', 'included'],
  screenConnections: ['upload_and_auto_link', 'upload_and_auto_link', 'upload_and_auto_link'],
  testRuns: ['versioned', 'versioned', 'versioned'],
  flowChartArchive: ['milestone_results', 'milestone_results', 'milestone_results'],
  collaboration: [false, '2_seats', '2_seats'],
  flowChartViewer: [false, 'included', 'included'],
  cloudAi: ['5_once', 'unlimited_byok', 'unlimited_byok'],
  localAi: ['3_once_topup', '100_per_seat_month_topup', 'custom_volume'],
  storage: ['5_gb', '50_gb', '500_gb_expandable'],
  ssoAuditLogs: [false, false, true],
  prioritySupport: [false, false, true],
} satisfies Record<string, (string | boolean)[]>;

type FeatureKey = keyof typeof featureValues;

export type Plan = {
  code: PlanCode;
  name: string;
  /** In won for one seat; null where it is agreed with each customer. */
  monthlyPrice: number | null;
  /** What paying for a year saves, in hundredths of a per cent. */
  discountRateBps: number;
  currency: 'KRW';
  displayOrder: number;
  features: Record<FeatureKey, PlanFeature>;
};

const plans = [
  { code: 'FREE', name: 'Free', monthlyPrice: 0, discountRateBps: 0 },
  { code: 'TEAM', name: 'Pro', monthlyPrice: 39_900, discountRateBps: 2000 },
  { code: 'ENTERPRISE', name: 'Enterprise', monthlyPrice: null, discountRateBps: 0 },
] as const;

/** What the plans are advertised with. What a project pays and may do is decided by the service alone. */
export const PLAN_CATALOG: readonly Plan[] = plans.map((plan, displayOrder) => ({
  ...plan,
  currency: 'KRW',
  displayOrder,
  features: featuresAt(displayOrder),
}));

function featuresAt(position: number): Plan['features'] {
  const entries = Object.entries(featureValues).map(([key, values]): [string, PlanFeature] => {
    const value = values[position];
    return [key, typeof value === 'string' ? { supported: true, value } : { supported: value === true }];
  });
  return Object.fromEntries(entries) as Plan['features'];
}
