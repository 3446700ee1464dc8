/*
 * Lays out the billing panel from one billing record: notices first, then the subscription, the
 * payment method, credits, ledgers and plans. Two gates are worked out here, whether a payment may
 * start in this panel and whether the role may see the payment cards. The checking state belongs
 * to the caller: the credits card reports it through the callback, and it comes back as the flag
 * that shows the notice.
 */
import { Alert } from '@mantine/core';
import { PROJECT_MANAGE_ROLES } from '../../../../shared/contracts/project-rights.ts';
import { ExternalLink } from '../../../core/controls/external-link.tsx';
import type { ProjectBilling } from '../../../core/data/billing/billing-records.ts';
import type { BillingPanelProps } from './billing-panel-props.ts';
import { CreditTransactionsTable } from './credits/credit-transactions-table.tsx';
import { CreditsCard } from './credits/credits-card.tsx';
import { PaymentHistoryTable } from './credits/payment-history-table.tsx';
import { PaymentMethodCard } from './payment/payment-method-card.tsx';
import { PlanComparison } from './plans/plan-comparison.tsx';
import { SubscriptionCard } from './subscription/subscription-card.tsx';
import type { useBillingCopy } from './use-billing-copy.ts';
import { WebBillingNotice } from './web-billing-notice.tsx';

type Props = BillingPanelProps &
  ReturnType<typeof useBillingCopy> & {
    billing: ProjectBilling;
    isChecking: boolean;
    onChecking: (isChecking: boolean) => void;
  };

/** The billing record in cards, without those that the user's role doesn't see. */
export function BillingOverview({ pricingUrl, webBillingUrl, isChecking, onChecking, ...shared }: Props) {
  const { billing, copy, format, projectId, isProjectOwner } = shared;
  const { paymentsEnabled, checkout, role, orders, subscription } = billing;
  // All four conditions must hold. An owner with payments enabled still gets false when a web
  // billing address is set, and then sees the notice with the link instead. The null check matters
  // because the payment method card hands the checkout settings on to the card registration.
  const canCheckout = paymentsEnabled && isProjectOwner && !webBillingUrl && checkout !== null;
  const isManager = PROJECT_MANAGE_ROLES.has(role);
  // The payment history gets paymentsEnabled instead of this bundle, since its refunds don't
  // depend on canCheckout.
  const card = { billing, copy, format, projectId, canCheckout };
  return (
    <>
      {!paymentsEnabled && <Alert color="gray">{copy.paymentsDisabled}</Alert>}
      {paymentsEnabled && webBillingUrl && isProjectOwner && (
        <WebBillingNotice copy={copy} href={webBillingUrl} />
      )}
      {isChecking && (
        <Alert color="blue" role="alert">
          {copy.paymentChecking}
        </Alert>
      )}
      <SubscriptionCard {...card} isProjectOwner={isProjectOwner} />
      {isManager && <PaymentMethodCard {...card} />}
      <CreditsCard {...card} onChecking={onChecking} />
      {isManager && (
        <PaymentHistoryTable
          orders={orders}
          copy={copy}
          format={format}
          projectId={projectId}
          isProjectOwner={isProjectOwner}
          paymentsEnabled={paymentsEnabled}
        />
      )}
      {role !== 'VIEWER' && <CreditTransactionsTable projectId={projectId} copy={copy} format={format} />}
      <PlanComparison currentPlan={subscription.planCode} />
      <ExternalLink href={pricingUrl}>{copy.comparePlans}</ExternalLink>
    </>
  );
}
