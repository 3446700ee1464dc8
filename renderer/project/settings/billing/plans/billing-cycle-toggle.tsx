/*
 * Switches the plan prices between monthly and annual billing. It keeps no state: the parent
 * passes in the chosen cycle and gets a new one through onChange, so the toggle moves only if the
 * parent stores it.
 */
import { Badge, SegmentedControl } from '@mantine/core';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { PRICING_COPY } from '../copy/pricing-copy.ts';
import type { BillingCycle } from './billing-cycle.ts';

type Props = { value: BillingCycle; onChange: (cycle: BillingCycle) => void };

export function BillingCycleToggle({ value, onChange }: Props) {
  const { language } = useTranslation();
  // Both labels also form the control's accessible name, joined by a slash, since no visible
  // caption names it.
  const { monthlyBilling, annualBilling, annualDiscount } = PRICING_COPY[language];
  return (
    <SegmentedControl<BillingCycle>
      className="vostrel-billing__cycle"
      fullWidth
      aria-label={`${monthlyBilling} / ${annualBilling}`}
      value={value}
      onChange={onChange}
      data={[
        { value: 'monthly', label: monthlyBilling },
        {
          value: 'annual',
          label: (
            <>
              {annualBilling}{' '}
              <Badge size="sm" variant="light" color="green">
                {annualDiscount}
              </Badge>
            </>
          ),
        },
      ]}
    />
  );
}
