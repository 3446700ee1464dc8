/*
 * Loads a project's billing and decides what the page shows: placeholders, an error, the full
 * overview or a link to the web. It also runs the handling of payment returns, whose checking flag
 * goes down to the overview together with its setter.
 */
import { Alert, Skeleton, Text, Title } from '@mantine/core';
import { useProjectBilling } from '../../../core/data/billing/billing-queries.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import './billing.css';
import { BillingOverview } from './billing-overview.tsx';
import type { BillingPanelProps } from './billing-panel-props.ts';
import { usePaymentReturn } from './payment/use-payment-return.ts';
import { useBillingCopy } from './use-billing-copy.ts';
import { WebBillingNotice } from './web-billing-notice.tsx';

/** The project's plan and payments. With `webBillingUrl`, payments are made there instead of here. */
export function ProjectBillingPanel(props: BillingPanelProps) {
  const { projectId, isProjectOwner, webBillingUrl } = props;
  const texts = useBillingCopy();
  const { copy } = texts;
  const { data: billing, isLoading } = useProjectBilling(projectId);
  // Called before the early returns below, since hooks must run on every render. A payment return
  // is thus finished even while the billing is loading or cannot be read.
  const { isChecking, setIsChecking } = usePaymentReturn({
    isEnabled: !webBillingUrl,
    projectId,
    copy,
  });

  if (isLoading) {
    return (
      <>
        <Skeleton height={120} radius="md" />
        <Skeleton height={240} radius="md" />
      </>
    );
  }
  // Without billing data the error is shown only when there is no web address; with one, the
  // header and the web notice appear instead.
  if (!billing && !webBillingUrl)
    return (
      <Alert role="alert" color="red">
        {copy.loadError}
      </Alert>
    );
  return (
    <>
      <BillingHeader isProjectOwner={isProjectOwner} />
      {billing ? (
        <BillingOverview
          {...props}
          {...texts}
          billing={billing}
          isChecking={isChecking}
          onChecking={setIsChecking}
        />
      ) : (
        // The desktop's gateway lets no request about payments pass.
        webBillingUrl && <WebBillingNotice copy={copy} href={webBillingUrl} />
      )}
    </>
  );
}

/**
 * Gives the title and help text, and tells viewers who are not the owner that the actions are
 * reserved for the owner.
 */
function BillingHeader({ isProjectOwner }: { isProjectOwner: boolean }) {
  const { t } = useTranslation();
  return (
    <div>
      <Title order={3} size="h4">
        {t('settings.billing.title')}
      </Title>
      <Text size="sm" c="dimmed" mt={4}>
        {t('settings.billing.help')}
      </Text>
      {!isProjectOwner && (
        <Text size="sm" mt={4} className="vostrel-billing__owner-only">
          {t('settings.billing.ownerOnly')}
        </Text>
      )}
    </div>
  );
}
