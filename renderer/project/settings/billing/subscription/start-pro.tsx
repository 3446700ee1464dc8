/*
 * Offers the button that starts the paid plan for the chosen seats. A click opens a confirmation
 * with the monthly amount, and only confirming it calls the service, with a notice on success.
 */
import { Button, Group, Text } from '@mantine/core';
import { useConfirm } from '../../../../core/controls/dialogs/confirm.tsx';
import { useStartSubscription } from '../../../../core/data/billing/billing-mutations.ts';
import { awaitSuccess } from '../../../../core/forms/await-success.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCardProps } from '../billing-card-props.ts';
import { notifyBillingDone } from '../payment/payment-notices.ts';
import type { ChosenSeats } from './use-chosen-seats.ts';

type Props = BillingCardProps & { seats: ChosenSeats };

/** Starts the Pro plan, which needs a registered card. */
export function StartPro({ billing, copy, format, projectId, canCheckout, seats }: Props) {
  const confirm = useConfirm();
  const { mutateAsync, isPending } = useStartSubscription(projectId);
  // Only the presence of the method counts. The record may lack a card summary and still allow a
  // start.
  const hasMethod = billing.billingMethod !== null;

  const start = async () => {
    if (await awaitSuccess(mutateAsync(seats.chosen))) notifyBillingDone(copy.startProDone);
  };
  // The dialog states the total of the seats chosen at the click.
  const ask = () =>
    confirm({
      title: copy.startProTitle,
      message: fillPlaceholders(copy.startProMessage, { amount: format.money(seats.monthlyTotal) }),
      action: copy.startPro,
      color: 'violet',
      onConfirm: () => void start(),
    });

  // The label tells why the button is off: where checkout is unavailable it says so, and where
  // only the card is missing a hint appears beside it.
  return (
    <Group gap="sm">
      <Button
        size="xs"
        loading={isPending}
        disabled={!canCheckout || !seats.isValid || !hasMethod}
        onClick={ask}
      >
        {canCheckout ? copy.startPro : copy.preparing}
      </Button>
      {canCheckout && !hasMethod && (
        <Text size="sm" c="dimmed">
          {copy.methodRequiredForPro}
        </Text>
      )}
    </Group>
  );
}
