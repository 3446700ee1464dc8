/*
 * Shows the registered card and lets it be registered, replaced or removed. Registration is left
 * to useCardRegistration, while removal runs here: a confirmation, the mutation, then a notice on
 * success. Both buttons need canCheckout, and each has its own loading state, so the one doesn't
 * show the progress of the other.
 */
import { Button, Group, Text } from '@mantine/core';
import { IconCreditCard } from '@tabler/icons-react';
import { useConfirm } from '../../../../core/controls/dialogs/confirm.tsx';
import { useDeleteBillingMethod } from '../../../../core/data/billing/billing-mutations.ts';
import { awaitSuccess } from '../../../../core/forms/await-success.ts';
import { SettingsSection } from '../../../../core/forms/settings/settings-section.tsx';
import type { BillingCardProps } from '../billing-card-props.ts';
import { notifyBillingDone } from './payment-notices.ts';
import { useCardRegistration } from './use-card-registration.ts';

type Props = Pick<BillingCardProps, 'billing' | 'copy' | 'projectId' | 'canCheckout'>;

/** The card that the subscription is charged to. */
export function PaymentMethodCard({ billing, copy, projectId, canCheckout }: Props) {
  const confirm = useConfirm();
  const removal = useDeleteBillingMethod(projectId);
  // The checkout settings may be null. BillingOverview makes canCheckout false in that case, which
  // disables the register button below.
  const { register, isBusy } = useCardRegistration(projectId, billing.checkout, copy);
  const { billingMethod, subscription } = billing;

  // The notice appears only if awaitSuccess reports that the removal went through.
  const remove = async () => {
    if (await awaitSuccess(removal.mutateAsync())) notifyBillingDone(copy.methodDeleted);
  };
  const askToRemove = () =>
    confirm({
      title: copy.methodDeleteTitle,
      message: copy.methodDeleteMessage,
      action: copy.methodDelete,
      onConfirm: () => void remove(),
    });

  // Removal has one more condition than registration: while the subscription is billed by PORTONE,
  // the card can be replaced but not removed. A card without a summary is shown as Card. The
  // second button reads preparing without canCheckout, and otherwise replace or register,
  // depending on whether there is a card.
  return (
    <SettingsSection title={copy.methodTitle}>
      <div className="vostrel-desktop-settings__row">
        <Group gap="xs">
          <IconCreditCard size={20} aria-hidden />
          <Text size="sm">{billingMethod ? (billingMethod.cardSummary ?? 'Card') : copy.methodNone}</Text>
        </Group>
        <Group gap="xs">
          {billingMethod && (
            <Button
              size="xs"
              variant="outline"
              color="red"
              loading={removal.isPending}
              disabled={!canCheckout || subscription.billedBy === 'PORTONE'}
              onClick={askToRemove}
            >
              {copy.methodDelete}
            </Button>
          )}
          <Button
            size="xs"
            variant="default"
            loading={isBusy}
            disabled={!canCheckout}
            onClick={() => void register()}
          >
            {!canCheckout && copy.preparing}
            {canCheckout && (billingMethod ? copy.methodReplace : copy.methodRegister)}
          </Button>
        </Group>
      </div>
    </SettingsSection>
  );
}
