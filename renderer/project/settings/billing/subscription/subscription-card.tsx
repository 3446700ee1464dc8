/*
 * Puts together the subscription section from the plan badge, the status, the payment details and
 * the seat form. Who bills the plan and who is looking decide which parts appear. A contract
 * billed by hand gets a short text.
 */
import { Badge, Text } from '@mantine/core';
import type { Subscription } from '../../../../core/data/billing/billing-records.ts';
import { SettingsSection } from '../../../../core/forms/settings/settings-section.tsx';
import type { BillingCardProps } from '../billing-card-props.ts';
import type { BillingCopy } from '../copy/billing-copy.ts';
import { SeatForm } from './seat-form.tsx';
import { SubscriptionDetails } from './subscription-details.tsx';
import { isBilledByProvider } from './use-chosen-seats.ts';

type Props = BillingCardProps & { isProjectOwner: boolean };

/** The project's plan, how it is paid, and the owner's way to change it. */
export function SubscriptionCard({ isProjectOwner, ...props }: Props) {
  const { billing, copy, format } = props;
  const { subscription } = billing;
  const isFree = subscription.planCode === 'FREE';
  // Also decides on the form: a paid plan that the provider does not bill gives even the owner no
  // controls, while FREE gives them so that the paid plan can be started.
  const isSubscribed = isBilledByProvider(subscription);
  return (
    <SettingsSection
      title={copy.subscriptionTitle}
      badge={
        <>
          <Badge variant="light">{`${copy.currentPlan}: ${planNameOf(subscription)}`}</Badge>
          {!isFree && <StatusBadge subscription={subscription} copy={copy} />}
        </>
      }
    >
      {subscription.billedBy === 'MANUAL' && <Text size="sm">{copy.manualContract}</Text>}
      {isSubscribed && <SubscriptionDetails subscription={subscription} copy={copy} format={format} />}
      {isProjectOwner && (isFree || isSubscribed) && <SeatForm {...props} />}
    </SettingsSection>
  );
}

/**
 * The TEAM code is shown as Pro, and any code other than TEAM or ENTERPRISE reads as Free.
 */
function planNameOf({ planCode }: Subscription): string {
  if (planCode === 'TEAM') return 'Pro';
  return planCode === 'ENTERPRISE' ? 'Enterprise' : 'Free';
}

function StatusBadge({ subscription, copy }: { subscription: Subscription; copy: BillingCopy }) {
  const { cancelAtPeriodEnd, status } = subscription;
  const isPastDue = status === 'PAST_DUE';
  // A planned end is named before a late payment, so a subscription with both shows only the first
  // here. With neither, the badge is green and active.
  const problem = (cancelAtPeriodEnd && copy.statusCanceling) || (isPastDue && copy.statusPastDue);
  return (
    <Badge variant="light" color={problem ? 'orange' : 'green'}>
      {problem || copy.statusActive}
    </Badge>
  );
}
