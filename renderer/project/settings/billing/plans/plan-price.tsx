/*
 * Works out a plan's monthly seat price for the chosen billing cycle and shows it above a line of
 * terms. Plans without a list price get a contact text instead.
 */
import { Text } from '@mantine/core';
import type { Language } from '../../../../../shared/contracts/primitives.ts';
import { PLAN_CATALOG, type PlanCode } from '../../../../core/data/billing/plan-catalog.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import { formatNumber } from '../../../../core/language/format-number.ts';
import { useTranslation } from '../../../../core/language/use-translation.ts';
import { PRICING_COPY } from '../copy/pricing-copy.ts';
import type { BillingCycle } from './billing-cycle.ts';

type Props = { code: PlanCode; billingCycle: BillingCycle };

/**
 * The won sign follows the number directly, while English gets a space and KRW.
 */
const withCurrency = (language: Language, won: number) =>
  `${formatNumber(language, won)}${language === 'en' ? ' KRW' : '원'}`;

/** What one seat costs a month, and how that is charged. */
export function PlanPrice({ code, billingCycle }: Props) {
  const { language } = useTranslation();
  const copy = PRICING_COPY[language];
  const plan = PLAN_CATALOG.find((row) => row.code === code);
  // Null means there is no list price. Zero is a real price and passes on, so that FREE shows 0.
  if (!plan || plan.monthlyPrice === null) return <Lines price={copy.contact} terms={copy.customAgreement} />;

  const isAnnual = billingCycle === 'annual';
  // The rate is in basis points, where 10,000 is the whole: 2,000 gives 0.2.
  const discount = isAnnual ? plan.discountRateBps / 10_000 : 0;
  // Rounding comes before the multiplication by 12, so the yearly charge matches the price shown:
  // 39,900 less 20% is 31,920 a month and 383,040 a year.
  const price = Math.round(plan.monthlyPrice * (1 - discount));
  const yearly = formatNumber(language, price * 12);
  const paidTerms = isAnnual
    ? fillPlaceholders(copy.annualCharge, { amount: yearly })
    : copy.startWithOneSeat;
  return (
    <Lines
      price={withCurrency(language, price)}
      unit={code === 'FREE' ? undefined : copy.perSeatMonth}
      terms={code === 'FREE' ? copy.permanentFree : paidTerms}
    />
  );
}

function Lines({ price, unit, terms }: { price: string; unit?: string; terms: string }) {
  return (
    <div>
      <Text size="xl" fw={700}>
        {price}
        {unit && (
          <Text span size="sm" fw={400} c="dimmed">
            {` ${unit}`}
          </Text>
        )}
      </Text>
      <Text size="xs" c="dimmed">
        {terms}
      </Text>
    </div>
  );
}
