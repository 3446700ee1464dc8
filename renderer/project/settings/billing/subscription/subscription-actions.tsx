/*
 * Drives a subscription that already runs. Cancelling and changing seats go through a confirmation
 * first, resuming does not, and each sends its mutation and shows a notice only on success. Once
 * the subscription is set to end, resuming is the only action left.
 */
import { Button, Group } from '@mantine/core';
import { useConfirm } from '../../../../core/controls/dialogs/confirm.tsx';
import {
  useChangeSubscriptionSeats,
  useSetSubscriptionCancellation,
} from '../../../../core/data/billing/billing-mutations.ts';
import { awaitSuccess } from '../../../../core/forms/await-success.ts';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCardProps } from '../billing-card-props.ts';
import { notifyBillingDone } from '../payment/payment-notices.ts';
import { type ChosenSeats, upcomingSeats } from './use-chosen-seats.ts';

type Props = BillingCardProps & { seats: ChosenSeats };

/** Changes the seats of a running subscription, cancels it at the end of its period, or resumes it. */
export function SubscriptionActions({ billing, copy, format, projectId, canCheckout, seats }: Props) {
  const confirm = useConfirm();
  const cancellation = useSetSubscriptionCancellation(projectId);
  const seatChange = useChangeSubscriptionSeats(projectId);
  const { subscription } = billing;

  // One mutation serves both directions: true sets the subscription to end with its period, false
  // takes that back.
  const setCancelled = async (cancel: boolean) => {
    if (await awaitSuccess(cancellation.mutateAsync(cancel)))
      notifyBillingDone(cancel ? copy.cancelDone : copy.resumeDone);
  };
  const changeSeats = async () => {
    if (await awaitSuccess(seatChange.mutateAsync(seats.chosen))) notifyBillingDone(copy.changeSeatsDone);
  };
  const askToCancel = () =>
    confirm({
      title: copy.cancelTitle,
      message: fillPlaceholders(copy.cancelMessage, { date: format.date(subscription.currentPeriodEnd) }),
      action: copy.cancel,
      onConfirm: () => void setCancelled(true),
    });
  const askToChangeSeats = () => {
    // Compared with the seats held now, not those planned for the next renewal. With 5 held,
    // choosing 6 brings the text for an increase and choosing 4 the one for a decrease.
    const isIncrease = seats.chosen > subscription.seats;
    const message = isIncrease ? copy.changeSeatsIncrease : copy.changeSeatsDecrease;
    confirm({
      title: copy.changeSeatsTitle,
      message: fillPlaceholders(message, { amount: format.money(seats.monthlyTotal) }),
      action: copy.changeSeats,
      color: 'violet',
      onConfirm: () => void changeSeats(),
    });
  };

  // Shared by the cancel and resume buttons, as both wait for the same mutation.
  const cancellationButton = { size: 'xs', loading: cancellation.isPending, disabled: !canCheckout };
  if (subscription.cancelAtPeriodEnd) {
    return (
      <Group>
        <Button {...cancellationButton} onClick={() => void setCancelled(false)}>
          {copy.resume}
        </Button>
      </Group>
    );
  }
  // Compared with the upcoming seats, so a change that is already planned cannot be sent again. An
  // invalid number never counts as a change.
  const isChanged = seats.isValid && seats.chosen !== upcomingSeats(subscription);
  // Changing seats also needs an ACTIVE status, while cancelling stays possible for a subscription
  // that is past due.
  return (
    <Group gap="xs">
      <Button
        size="xs"
        loading={seatChange.isPending}
        disabled={!canCheckout || !isChanged || subscription.status !== 'ACTIVE'}
        onClick={askToChangeSeats}
      >
        {copy.changeSeats}
      </Button>
      <Button {...cancellationButton} variant="outline" color="red" onClick={askToCancel}>
        {copy.cancel}
      </Button>
    </Group>
  );
}
