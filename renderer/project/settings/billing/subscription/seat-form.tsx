/*
 * Shows the seat field with the resulting monthly total, and below it the buttons that fit the
 * plan: starting for FREE, changing or cancelling for others.
 */
import { NumberInput, Text } from '@mantine/core';
import { fillPlaceholders } from '../../../../core/language/fill-placeholders.ts';
import type { BillingCardProps } from '../billing-card-props.ts';
import { StartPro } from './start-pro.tsx';
import { SubscriptionActions } from './subscription-actions.tsx';
import { useChosenSeats } from './use-chosen-seats.ts';

/** Lets the owner choose how many seats to pay for, now or from the next renewal on. */
export function SeatForm(props: BillingCardProps) {
  const { billing, copy, format, canCheckout } = props;
  const { subscription } = billing;
  // The choice is held once, here, and handed to the buttons, so the total on screen and the
  // number sent come from the same value.
  const seats = useChosenSeats(subscription);
  // An emptied field is stored as 0, because Number('') is 0, and 0 is shown as empty again. The
  // field is locked while the subscription is set to end, so it has to be resumed before seats can
  // be changed.
  return (
    <>
      <NumberInput
        classNames={{ wrapper: 'vostrel-billing__seats' }}
        label={copy.seatsLabel}
        description={copy.seatsHelp}
        error={!seats.isValid && copy.seatsHelp}
        value={seats.chosen || ''}
        onChange={(value) => seats.choose(Number(value))}
        min={seats.minimum}
        max={seats.maximum}
        // A number that the field has corrected or shortened could cost money unnoticed.
        clampBehavior="none"
        disabled={!canCheckout || subscription.cancelAtPeriodEnd}
      />
      <div>
        <Text size="sm" c="dimmed">
          {fillPlaceholders(copy.seatPrice, { price: format.money(subscription.seatPrice) })}
        </Text>
        <Text size="sm" fw={600}>
          {fillPlaceholders(copy.monthlyTotal, { amount: format.money(seats.monthlyTotal) })}
        </Text>
      </div>
      {subscription.planCode === 'FREE' ? (
        <StartPro {...props} seats={seats} />
      ) : (
        <SubscriptionActions {...props} seats={seats} />
      )}
    </>
  );
}
