/*
 * Shows the credit balance, what is reserved or still to come, and the packs with their buy
 * buttons. The purchase itself runs in useCreditPurchase, which gets the card's props: askToBuy
 * opens its dialog, and boughtCode tells which button shows that it is loading. The onChecking
 * callback passes through to that hook, so the panel above learns when a payment is being
 * verified.
 */
import { Badge, Button, Group, Text } from '@mantine/core';
import { SettingsSection } from '../../../../core/forms/settings/settings-section.tsx';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCardProps } from '../billing-card-props.ts';
import { CreditProductGrid } from './credit-product-grid.tsx';
import { useCreditPurchase } from './use-credit-purchase.tsx';

type Props = BillingCardProps & {
  /** Called with true while the service verifies a payment. */
  onChecking: (isChecking: boolean) => void;
};

/** The project's credits, and the packs that can be bought. */
export function CreditsCard(props: Props) {
  const { billing, copy, canCheckout } = props;
  const { boughtCode, askToBuy } = useCreditPurchase(props);
  // Narrower than canCheckout: on the ENTERPRISE plan the buttons keep the buy label but are
  // disabled. Without canCheckout they are disabled too and show the preparing text instead.
  const isSold = canCheckout && billing.subscription.planCode !== 'ENTERPRISE';
  return (
    <SettingsSection
      title={copy.creditsTitle}
      badge={
        <Badge variant="light">
          {fillPlaceholders(copy.creditsBalance, { balance: billing.credits.balance })}
        </Badge>
      }
    >
      <PurseBadges {...props} />
      <div>
        <Text size="sm">{copy.creditsSummaryHelp}</Text>
        <Text size="sm" c="dimmed" mt={4}>
          {copy.creditsHelp}
        </Text>
      </div>
      <CreditProductGrid
        products={billing.products}
        renderAction={(product) => (
          <Button
            size="xs"
            variant={product.badge === 'POPULAR' ? 'filled' : 'light'}
            loading={boughtCode === product.code}
            disabled={!isSold}
            aria-label={canCheckout ? `${copy.buy} ${product.name}` : copy.preparing}
            onClick={() => askToBuy(product)}
          >
            {canCheckout ? copy.buy : copy.preparing}
          </Button>
        )}
      />
    </SettingsSection>
  );
}

/**
 * The reserved amount is shown even when it is 0, while the trial badge needs a balance above 0
 * and the badge of the next grant needs a grant to be set.
 */
function PurseBadges({ billing, copy, format }: Props) {
  const { reserved, trialBalance, nextGrant } = billing.credits;
  return (
    <Group gap="xs">
      <Badge variant="light" color="gray">
        {fillPlaceholders(copy.creditsReserved, { reserved })}
      </Badge>
      {trialBalance > 0 && (
        <Badge variant="light" color="teal">
          {fillPlaceholders(copy.creditsTrial, { count: trialBalance })}
        </Badge>
      )}
      {nextGrant && (
        <Badge variant="light" color="blue">
          {fillPlaceholders(copy.creditsNextGrant, {
            amount: nextGrant.amount,
            date: format.date(nextGrant.at),
          })}
        </Badge>
      )}
    </Group>
  );
}
