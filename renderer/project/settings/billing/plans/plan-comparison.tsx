/*
 * Lays out a card for each plan in the catalog, in catalog order, under a shared billing cycle
 * toggle. The cycle lives here, so one switch changes the prices on all cards together.
 */
import { useState } from 'react';
import { PLAN_CATALOG, type PlanCode } from '../../../../core/data/billing/plan-catalog.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { PRICING_COPY } from '../copy/pricing-copy.ts';
import type { BillingCycle } from './billing-cycle.ts';
import { BillingCycleToggle } from './billing-cycle-toggle.tsx';
import { PlanCard } from './plan-card.tsx';

/** The plans side by side, to read only. */
export function PlanComparison({ currentPlan }: { currentPlan: PlanCode }) {
  const { language } = useTranslation();
  // Starts at monthly and is not saved: it affects only the prices shown, and a new mount begins
  // at monthly again.
  const [billingCycle, setBillingCycle] = useState<BillingCycle>('monthly');
  return (
    <div className="vostrel-billing__comparison">
      <BillingCycleToggle value={billingCycle} onChange={setBillingCycle} />
      <div className="vostrel-billing__plans">
        {PLAN_CATALOG.map(({ code }) => (
          <PlanCard
            key={code}
            code={code}
            copy={PRICING_COPY[language]}
            isCurrent={code === currentPlan}
            billingCycle={billingCycle}
          />
        ))}
      </div>
    </div>
  );
}
