/*
 * Shows one plan as a card: badges, name and target group, price, benefits, AI details and
 * storage. The plan code is the key into the copy, so each text table there needs an entry for
 * each code. The billing cycle is only passed on to the price, and nothing here starts or changes
 * a plan.
 */
import { Badge, Text, Title } from '@mantine/core';
import { IconCheck } from '@tabler/icons-react';
import type { PlanCode } from '../../../../core/data/billing/plan-catalog.ts';
import type { PricingCopy } from '../copy/pricing-copy.ts';
import type { BillingCycle } from './billing-cycle.ts';
import { PlanBenefits } from './plan-benefits.tsx';
import { PlanPrice } from './plan-price.tsx';

type Props = { code: PlanCode; copy: PricingCopy; isCurrent: boolean; billingCycle: BillingCycle };

export function PlanCard({ code, copy, isCurrent, billingCycle }: Props) {
  // The recommendation is tied to the TEAM code, not to the viewer's plan, so a TEAM project shows
  // both badges.
  const isRecommended = code === 'TEAM';
  return (
    <article className="vostrel-billing__plan" data-recommended={isRecommended || undefined}>
      <div className="vostrel-billing__plan-badges">
        {isCurrent && (
          <Badge color="teal.9" leftSection={<IconCheck size={12} aria-hidden />}>
            {copy.currentPlan}
          </Badge>
        )}
        {isRecommended && <Badge>{copy.recommended}</Badge>}
      </div>
      <div>
        <Title order={4} size="h4">
          {copy.planNames[code]}
        </Title>
        <Text size="sm" c="dimmed">
          {copy.targets[code]}
        </Text>
      </div>
      <PlanPrice code={code} billingCycle={billingCycle} />
      <PlanBenefits code={code} benefits={copy.benefits[code]} />
      <dl className="vostrel-billing__ai">
        {copy.aiDetails[code].map((detail: AiDetail) => (
          <div key={detail.label}>
            <dt data-muted={detail.muted}>{detail.label}</dt>
            <dd>{detail.value}</dd>
            {detail.description && <dd data-description>{detail.description}</dd>}
          </div>
        ))}
      </dl>
      <Text size="sm">
        {copy.storageLabel} <b>{copy.storage[code]}</b>
      </Text>
    </article>
  );
}

/**
 * Label is also the React key, so it must be unique within one plan. Description is optional and
 * gets its own line only when it is filled.
 */
type AiDetail = { label: string; value: string; description?: string; muted?: boolean };
